export { RunsScreen as default } from '../../src/terminals/RunsScreen'
