export { SupportRoute as default, SupportScreen } from '../src/feedback/SupportScreen'
