export { CanvasScreen as default } from '../src/canvas/CanvasScreen'
