export { InboxScreen as default } from '../src/inbox/InboxScreen'
