export { SurfaceScreen as default } from '../../src/surfaces/SurfaceScreen'
