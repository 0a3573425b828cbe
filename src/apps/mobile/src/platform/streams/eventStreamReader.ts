/** One event of a server's stream. An event without a name of its own is called "message". */
export interface ServerEvent {
  name: string
  data: string
}

/** Reads the events of a stream from text that arrives in pieces of any size. Events without data are skipped. */
export function createEventReader(onEvent: (event: ServerEvent) => void) {
  let line = ''
  let endsInReturn = false
  let name = ''
  let data: string[] = []

  const readLine = (text: string) => {
    if (text === '') return deliver()
    const [, field, value = ''] = /^([^:]*)(?:: ?(.*))?$/s.exec(text) ?? []
    if (field === 'event') name = value
    if (field === 'data') data.push(value)
  }
  const deliver = () => {
    const event = { name: name || 'message', data: data.join('\n') }
    const isEmpty = data.length === 0
    name = ''
    data = []
    if (!isEmpty) onEvent(event)
  }

  return {
    push(text: string): void {
      if (text === '') return
      // A carriage return and its line feed may come in two pieces.
      const piece = endsInReturn && text.startsWith('\n') ? text.slice(1) : text
      endsInReturn = text.endsWith('\r')
      const lines = piece.split(/\r\n|\r|\n/)
      for (const end of lines.slice(0, -1)) {
        const whole = line + end
        line = ''
        readLine(whole)
      }
      line += lines.at(-1)
    },
    /** The stream has ended: an event that no blank line closed counts as well. */
    end(): void {
      if (line) readLine(line)
      line = ''
      deliver()
    },
  }
}
