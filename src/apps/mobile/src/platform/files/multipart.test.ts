/*
 * Sends forms built by `multipart` through the platform's own `formData` parser, so names, types,
 * texts and bytes are compared as a receiver would see them.
 */
import { multipart } from './multipart'

/**
 * 13, 10, 45, 45 is a line break and two hyphens, as before a boundary; 255 never occurs in UTF-8,
 * so decoding the file as text would spoil it.
 */
const bytes = new Uint8Array([0, 13, 10, 45, 45, 255])

async function read(body: BodyInit, headers: HeadersInit) {
  const form = await new Response(body, { headers }).formData()
  return new Map(form as unknown as Iterable<[string, string | File]>)
}

test.each(['price list.pdf', `${'Договор'.repeat(10)} № 5.pdf`, '100%25 "sure"\r\n.pdf'])(
  'a file named %j arrives under that name',
  async (name) => {
    const fields = { file: { name, mime: 'application/pdf', bytes }, title: 'Чай', text: '' }
    const { body, headers } = multipart(fields, 'edge')
    const form = await read(body, headers)
    const file = form.get('file') as File
    expect([file.name, file.type, form.get('title'), form.get('text')]).toEqual([
      name,
      'application/pdf',
      'Чай',
      '',
    ])
    expect(new Uint8Array(await file.arrayBuffer())).toEqual(bytes)
  },
)

test('a media type brings no header along', async () => {
  // Unless replaced, the line break would start a second Content-Disposition header.
  const mime = 'text/plain\r\nContent-Disposition: form-data; name="title"'
  const { body, headers } = multipart({ file: { name: 'a.txt', mime, bytes } }, 'edge')
  const form = await read(body, headers)
  expect([...form.keys()]).toEqual(['file'])
  expect((form.get('file') as File).type).toBe('application/octet-stream')
})
