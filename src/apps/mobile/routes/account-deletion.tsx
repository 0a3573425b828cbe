export { AccountDeletionRoute as default } from '../src/session/AccountDeletionScreen'
