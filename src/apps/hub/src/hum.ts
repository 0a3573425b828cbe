const RATE = 16_000
const SYLLABLE_S = 0.16
const MAX_SYLLABLES = 12
/** A five-note scale, in which any tune sounds friendly. */
const NOTES_HZ = [262, 294, 330, 392, 440]

/** A text hummed as a WAV file, one soft note a word: the hub has no voice. */
export function hum(text: string): Buffer<ArrayBuffer> {
  const words = text.split(/\s+/).filter(Boolean).slice(0, MAX_SYLLABLES)
  const each = RATE * SYLLABLE_S
  const size = words.length * each * 2
  const file = Buffer.alloc(44 + size)
  file.write('RIFF')
  file.writeUInt32LE(36 + size, 4)
  file.write('WAVEfmt ', 8)
  // The format's 16 bytes: PCM, one channel, the rate, bytes a second, bytes a sample, bits a sample.
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(RATE, 24)
  file.writeUInt32LE(RATE * 2, 28)
  file.writeUInt16LE(2, 32)
  file.writeUInt16LE(16, 34)
  file.write('data', 36)
  file.writeUInt32LE(size, 40)
  words.forEach((word, place) => {
    const hz = NOTES_HZ[word.length % NOTES_HZ.length] ?? 0
    for (let at = 0; at < each; at++) {
      const wave = Math.sin((2 * Math.PI * hz * at) / RATE) * Math.sin((Math.PI * at) / each)
      file.writeInt16LE(Math.round(wave * 6000), 44 + (place * each + at) * 2)
    }
  })
  return file
}
