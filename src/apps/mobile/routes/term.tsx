export { TermScreen as default } from '../src/terminals/TermScreen'
