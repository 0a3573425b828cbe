export { CaptureScreen as default } from '../src/capture/CaptureScreen'
