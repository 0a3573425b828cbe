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
