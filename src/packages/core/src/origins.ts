declare const process: { env: Record<string, string | undefined> }

/** A front end's bundler writes the setting in; on a page built without it, there is no `process` to ask. */
function setting(read: () => string | undefined, fallback: string): string {
  try {
    return read() || fallback
  } catch {
    return fallback
  }
}

/** The web front end for phones. */
export const MOBILE_ORIGIN = `https://${setting(() => process.env.CORVANE_PROD_MOBILE_HOST, 'm.corvane.example')}`
/** The web front end for larger screens, which is also the service. */
export const APP_ORIGIN = setting(() => process.env.CORVANE_PROD_ORIGIN, 'https://app.corvane.example')
