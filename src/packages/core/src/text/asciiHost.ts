// Punycode, as RFC 3492 has it.

const DIGITS = 'abcdefghijklmnopqrstuvwxyz0123456789'
const BASE = DIGITS.length
const ASCII_END = 0x80

/** Small numbers take few digits where the bias expects small ones. */
function digitsOf(value: number, bias: number): string {
  let digits = ''
  let rest = value
  for (let place = BASE; ; place += BASE) {
    // The threshold stays between 1 and 26. A rest below it is the last digit, which is how a
    // reader knows where the number ends.
    const threshold = Math.min(Math.max(place - bias, 1), 26)
    if (rest < threshold) return digits + DIGITS[rest]
    rest -= threshold
    digits += DIGITS[threshold + (rest % (BASE - threshold))]
    rest = Math.floor(rest / (BASE - threshold))
  }
}

/**
 * Fits the bias to the delta just written, so that deltas of a similar size stay short. The first
 * one is divided by far more, 700 against 2, because it has to cover the jump up from ASCII.
 */
function biasAfter(delta: number, count: number, isFirst: boolean): number {
  let rest = Math.floor(delta / (isFirst ? 700 : 2))
  rest += Math.floor(rest / count)
  let bias = 0
  for (; rest > 455; bias += BASE) rest = Math.floor(rest / 35)
  return bias + Math.floor((BASE * rest) / (rest + 38))
}

function encode(label: string): string {
  // Split by code point, so a surrogate pair counts as one sign.
  const codes = Array.from(label, (sign) => sign.codePointAt(0)!)
  const plain = codes.filter((code) => code < ASCII_END)
  if (plain.length === codes.length) return label
  let encoded = String.fromCharCode(...plain) + (plain.length ? '-' : '')
  let count = plain.length
  let bias = 72
  let delta = 0
  let reached = ASCII_END
  while (count < codes.length) {
    const next = Math.min(...codes.filter((code) => code >= reached))
    // Each code point passed over stands for `count + 1` places to insert at. In "bücher" that is
    // (252 - 128) * 6 = 744, and the "b" before the "ü" makes it 745, written as "kva".
    delta += (next - reached) * (count + 1)
    for (const code of codes) {
      if (code < next) delta++
      if (code !== next) continue
      encoded += digitsOf(delta, bias)
      bias = biasAfter(delta, count + 1, count === plain.length)
      delta = 0
      count++
    }
    delta++
    reached = next + 1
  }
  return `xn--${encoded}`
}

/** The ASCII form of a host, in which no letter can pass for one of another alphabet. */
export const asciiHost = (host: string): string =>
  host.normalize('NFKC').toLowerCase().split('.').map(encode).join('.')
