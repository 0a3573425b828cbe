import { multipart } from './multipart'

const bytes = new Uint8Array([0, 13, 10, 45, 45, 255])

test.each(['price list.pdf', `${'Договор'.repeat(10)} № 5.pdf`, '100%25 "sure"\r\n.pdf'])(
  'a file named %j arrives under that name',
  async (name) => {
    const fields = { file: { name, mime: 'application/pdf', bytes }, title: 'Чай', text: '' }
    const { body, headers } = multipart(fields, 'edge')
    const sent = await new Response(body, { headers }).formData()
    const form = new Map(sent as unknown as Iterable<[string, string | File]>)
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
  const mime = 'text/plain\r\nContent-Disposition: form-data; name="title"'
  const { body, headers } = multipart({ file: { name: 'a.txt', mime, bytes } }, 'edge')
  const sent = await new Response(body, { headers }).formData()
  expect(sent.get('title')).toBeNull()
  expect((sent.get('file') as unknown as File).type).toBe('application/octet-stream')
})
