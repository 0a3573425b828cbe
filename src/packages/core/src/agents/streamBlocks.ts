/** One block of an event stream: the fields between two empty lines. */
export interface StreamBlock {
  id?: string
  event?: string
  data?: string
}

/** Reads the blocks of an event stream, as text arrives in pieces of any size. An unfinished block is not given. */
export function streamBlocks(onBlock: (block: StreamBlock) => void): { push(text: string): void } {
  let rest = ''
  let block: StreamBlock = {}

  function readLine(line: string): void {
    if (line === '') {
      const done = block
      block = {}
      if (Object.keys(done).length) onBlock(done)
      return
    }
    const [, name, value = ''] = /^([^:]*)(?:: ?([\s\S]*))?$/.exec(line) ?? []
    if (name === 'id' || name === 'event') block[name] = value
    if (name === 'data') block.data = block.data === undefined ? value : `${block.data}\n${value}`
  }

  return {
    push(text) {
      const lines = text.split('\n')
      lines[0] = rest + lines[0]
      rest = lines.pop() ?? ''
      for (const line of lines) readLine(line.endsWith('\r') ? line.slice(0, -1) : line)
    },
  }
}
