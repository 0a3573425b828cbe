/*
 * Compares whole hosts with their expected ASCII forms, label by label.
 */
import { asciiHost } from './asciiHost'

// The second host hides a Cyrillic letter, U+0430, among Latin ones; only the ASCII form shows it.
test.each([
  ['pay.example:8080', 'pay.example:8080'],
  ['p\u0430y.example', 'xn--py-7kc.example'],
  ['ПОЧТА.рф', 'xn--80a1acny.xn--p1ai'],
  ['bücher.example', 'xn--bcher-kva.example'],
  ['例え.テスト', 'xn--r8jz45g.xn--zckzah'],
  ['a😀b.example', 'xn--ab-no82a.example'],
  [
    'ひとつのとても長いなまえ-with-latin-ÀÉ.example',
    'xn---with-latin--99a0kx873f3ba60afbybb8b6e6d3ond41174a.example',
  ],
])('%s is written as browsers write it', (host, ascii) => expect(asciiHost(host)).toBe(ascii))
