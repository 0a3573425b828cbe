/*
 * Edits the one request that a run sends. The form is held by the parent, and a field reports only
 * its own change, which the parent merges into the rest.
 */
import type { PocketRequestForm } from '@corvane/core/pocket/job'
import { Field } from '../../controls/inputs/Field'
import { Seg } from '../../controls/inputs/Seg'
import { Section } from './parts'

/**
 * This asks the sample for a greeting. The body is a note in the shape that the sample's /notes
 * route accepts; it stays hidden until the method is no longer GET.
 */
export const FIRST_REQUEST: PocketRequestForm = {
  method: 'GET',
  path: '/hello?name=Quill',
  body: '{"text":"buy milk"}',
  headers: '',
  vars: '',
}

const METHODS = ['GET', 'POST', 'PUT', 'DELETE'].map((value) => ({ value, label: value }))

interface RequestFormProps {
  form: PocketRequestForm
  onChange(change: Partial<PocketRequestForm>): void
}

export function RequestForm({ form, onChange }: RequestFormProps) {
  // Binds a field to the form's property of the same name, both for reading and for writing.
  const of = (name: keyof PocketRequestForm) => ({
    value: form[name],
    onChangeText: (text: string) => onChange({ [name]: text }),
  })
  return (
    <Section name="Request">
      <Seg options={METHODS} value={form.method} onChange={(method) => onChange({ method })} />
      <Field code label="Path" {...of('path')} />
      {form.method !== 'GET' && <Field code multiline short label="Body" {...of('body')} />}
      <Field
        code
        multiline
        short
        label="Headers"
        placeholder="Headers, one per line: Name: value"
        {...of('headers')}
      />
      <Field
        code
        multiline
        short
        label="Vars"
        placeholder="Vars over wrangler, one per line: KEY=value"
        {...of('vars')}
      />
    </Section>
  )
}
