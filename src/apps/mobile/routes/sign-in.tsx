export { SignInModal as default } from '../src/session/SignInModal'
