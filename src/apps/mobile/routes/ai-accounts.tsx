export { AiAccountsScreen as default } from '../src/account/AiAccountsScreen'
