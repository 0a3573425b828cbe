import { ensureStyles } from './styles'
import { Instance } from './view/instance'
import type { BokoOptions } from './view/options'

// By node type, since a node of another frame is no instance of this frame's classes.
const isDocument = (node: Node): node is Document => node.nodeType === node.DOCUMENT_NODE
const isShadowRoot = (node: Node): node is ShadowRoot => node.nodeType === node.DOCUMENT_FRAGMENT_NODE

export function createBoko(options: BokoOptions = {}): Instance {
  const root = options.root ?? (typeof document === 'undefined' ? null : document)
  if (!root) throw new Error('boko-mascot: no document to render into')
  const page = isDocument(root) ? root : root.ownerDocument
  const mascot = new Instance(options.el ?? page.createElement('div'), options)
  if (options.styles !== false) ensureStyles(isShadowRoot(root) ? root : page)
  const parent = isDocument(root) ? root.body : root
  if (!options.el) parent.append(mascot.el)
  return mascot
}

/** Turns an element that the page already has into a mascot. */
export function attachBoko(el: HTMLElement, options: BokoOptions = {}): Instance {
  return createBoko({ ...options, el, root: options.root ?? el.ownerDocument })
}
