import type { Translate } from '../../languages/useT'
import { sayFailure } from '../../service/failure'

/** The text for a failure at a machine. */
export const describeError = (error: unknown, t: Translate): string =>
  sayFailure(error, t, 'conn.err.generic', 'machine')
