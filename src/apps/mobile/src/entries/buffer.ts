/** What a phone needs of the buffer. */

export {
  BufferUnavailable,
  PHONE_POLL_MS,
  phoneBuffer,
  phoneHeaders,
  phoneName,
} from '@corvane/core/buffer/phoneBuffer'
export { bufferAge, bufferPreview, bufferWho, mergeBuffer } from '@corvane/core/buffer/rules'
