export { SignInModal as default } from '../src/signIn/SignInModal'
