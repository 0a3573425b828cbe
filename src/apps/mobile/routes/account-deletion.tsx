export { AccountDeletionRoute as default } from '../src/account/AccountDeletionScreen'
