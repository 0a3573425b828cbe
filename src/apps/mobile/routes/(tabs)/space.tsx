export { CanvasTab as default } from '../../src/canvas/shared/CanvasTab'
