export { AddSurfaceScreen as default } from '../../src/surfaces/AddSurfaceScreen'
