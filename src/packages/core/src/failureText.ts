import { fieldsOf } from './json'
import { text } from './read'

/** The message of whatever was thrown, or else its text form. */
export const failureText = (failure: unknown): string => text(fieldsOf(failure).message) ?? String(failure)
