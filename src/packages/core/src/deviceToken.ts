/** How every device token of the service begins. API tokens begin otherwise, and are never checked as device tokens. */
export const DEVICE_TOKEN_PREFIX = 'corvane_'
