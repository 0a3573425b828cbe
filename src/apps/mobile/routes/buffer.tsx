export { BufferScreen as default } from '../src/buffer/BufferScreen'
