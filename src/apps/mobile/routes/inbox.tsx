export { InboxScreen as default } from '../src/notify/inbox/InboxScreen'
