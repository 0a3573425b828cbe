type SchemaType = 'string' | 'number' | 'integer' | 'boolean' | 'array' | 'object'

/** The part of JSON Schema that tools use. Defaults and bounds stand in descriptions: the host applies them. */
export interface Schema {
  type?: SchemaType | readonly SchemaType[]
  description?: string
  enum?: readonly string[]
  const?: string
  properties?: Readonly<Record<string, Schema>>
  required?: readonly string[]
  additionalProperties?: Schema
  items?: Schema
  minItems?: number
  maxItems?: number
  anyOf?: readonly Schema[]
}

/** What a model is told of one tool. Declarations are shared: read them, never change them. */
export interface ToolDef {
  readonly name: string
  /** A prompt: what the tool does, when to call it, what the person is asked, and how to treat the answer. */
  readonly description: string
  readonly parameters: Schema
}

type Properties = Record<string, Schema | { mandatory: Schema }>

/** Prose may be wrapped in the source; the model gets it as one paragraph. */
const unwrapped = (prose: string) => prose.trim().replace(/\s*\n\s*/g, ' ')

const typed =
  (type: Schema['type']) =>
  (description?: string): Schema =>
    description ? { type, description: unwrapped(description) } : { type }

export const string = typed('string')
export const number = typed('number')
export const integer = typed('integer')
export const boolean = typed('boolean')
export const stringOrNumber = typed(['string', 'number'])

/** An object whose properties the schema leaves open. */
export const anyObject = typed('object')

export const choice = (words: readonly string[], description?: string): Schema => ({
  ...string(description),
  enum: words,
})

export const array = (items: Schema, description?: string): Schema => ({
  ...typed('array')(description),
  items,
})

export const strings = (description?: string): Schema => array(string(), description)

/** Texts under keys of the caller's choosing, such as paths. */
export const stringMap = (description: string): Schema => ({
  ...anyObject(description),
  additionalProperties: string(),
})

/** Marks a property for the `required` list of the object that holds it. */
export const required = (schema: Schema) => ({ mandatory: schema })

export function object(properties: Properties, description?: string): Schema {
  const entries = Object.entries(properties)
  const names = entries.filter(([, one]) => 'mandatory' in one).map(([name]) => name)
  return {
    ...anyObject(description),
    properties: Object.fromEntries(
      entries.map(([name, one]) => [name, 'mandatory' in one ? one.mandatory : one]),
    ),
    ...(names.length > 0 && { required: names }),
  }
}

export const tool = (name: string, description: string, properties: Properties = {}): ToolDef => ({
  name,
  description: unwrapped(description),
  parameters: object(properties),
})

export const byName = (tools: readonly ToolDef[]): Readonly<Record<string, ToolDef>> =>
  Object.fromEntries(tools.map((one) => [one.name, one]))
