/** Hands on the text of a body as it arrives, never half a character; at once where the body is no stream. */
export async function readPieces(response: Response, onPiece: (piece: string) => void): Promise<void> {
  const hand = (piece: string) => piece && onPiece(piece)
  const reader = response.body?.getReader?.()
  if (!reader) return void hand(await response.text())
  const decoder = new TextDecoder()
  for (let next = await reader.read(); !next.done; next = await reader.read()) {
    hand(decoder.decode(next.value, { stream: true }))
  }
  hand(decoder.decode())
}
