import type { Area } from '../../area'
import { page } from '../../page'

const BODY = `<p>Here the service shows its terms and its privacy policy. The local hub only pretends this page.</p>
<p>It runs on your computer and forgets everything when it ends.</p>`

/** The legal pages of the product's web site. */
export function legal() {
  return { open: { 'GET /legal/*': () => page('Terms and privacy', BODY) } } satisfies Area
}
