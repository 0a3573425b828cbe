/** An event stream for `fakeService.on(pattern, stream.response)`, written by the test. */
export function fakeEventStream() {
  let writer: ReadableStreamDefaultController<Uint8Array>
  const body = new ReadableStream({
    start(controller) {
      writer = controller
    },
  })
  return {
    // Node's Response does not take the app's own streams for streams.
    response: Object.defineProperty(new Response(), 'body', { value: body }),
    send: (event: string, data: unknown) =>
      writer.enqueue(new TextEncoder().encode(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`)),
    end: () => writer.close(),
  }
}
