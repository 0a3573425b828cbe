import type { Feature, FeatureTree } from './featureTree'

/** A keyword counts only between borders: "agent" is in "agent_tools", and not in "agentsmith". */
const domain = (id: string, name: string, does: string, keywords: string) => ({
  id,
  name,
  does,
  pattern: new RegExp(`(^|[^a-z0-9])(${keywords.replaceAll(' ', '|')})($|[^a-z0-9])`),
})

/** A feature falls in the first domain that has a keyword in its name or files. */
const DOMAINS = [
  domain(
    'd-brain',
    'Brain',
    'thinks and answers',
    'core rlm agent agents provider providers mcp recall crvcode llm ask',
  ),
  domain(
    'd-money',
    'Money',
    'wallets, keys, and paying',
    'vault wallet boko-wallet boko-ledger ledger pay billing auth',
  ),
  domain('d-pocket', 'Pocket', 'same thing on the phone and the watch', 'mobile buddy watch notify pult'),
  domain(
    'd-terminal',
    'Terminal',
    'the line where things happen',
    'term termview pty corvane crv cli broker runner workspace',
  ),
  domain(
    'd-papers',
    'Papers',
    'docs, pdfs, and captures',
    'artifact pdf docx capture outline mark specs doc docs',
  ),
  domain('d-checkers', 'Checkers', 'the tests and QA runs', 'qa spec test parity e2e'),
  domain(
    'd-look',
    'Look',
    'themes, fonts, how it feels',
    'theme themes demos snapshot kit design-sync styles',
  ),
  domain(
    'd-table',
    'Table',
    'the canvas and the IDE around it',
    'canvas ide layers minicanvas askpanel agentspanel board store ui',
  ),
]
const OTHER = { id: 'd-other', name: 'Other', does: 'not sorted yet' }

function domainOf({ name, members }: Feature): string {
  const words = [name, ...members].join(' ').toLowerCase()
  return (DOMAINS.find(({ pattern }) => pattern.test(words)) ?? OTHER).id
}

/** The tree with its top features as children of the domains that they fall in. */
export function regroupByDomain(tree: FeatureTree): FeatureTree {
  const domainIds = tree.features.map(domainOf)
  const features = [...DOMAINS, OTHER].flatMap(({ id, name, does }): Feature[] => {
    const children = tree.features.filter((_, index) => domainIds[index] === id)
    if (children.length === 0) return []
    const members = children.flatMap((child) => child.members)
    const outward = [...new Set(children.flatMap((child) => child.outward ?? []))]
    return [{ id, name, does, source: 'inferred', members, children, ...(outward.length > 0 && { outward }) }]
  })
  return { ...tree, features }
}
