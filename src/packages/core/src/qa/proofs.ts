import { fileAddress } from '../fileAddress'
import type { Fields } from '../json'
import { asSent, filled, list, mapped, maybe, oneOf, readJson, record, rows, text, where } from '../read'
import type { ProjectSource } from '../repos/projectSource'

/** Holds one folder for each proof. */
export const QA_PROOFS_DIR = '.corvane/qa/proofs'

/** What an agent left in the repository after it ran a scenario. */
export interface QaProof extends Fields {
  steps: unknown[]
  dir: string
  /** Names of files in `dir`. */
  attached: string[]
}

export interface ProofFiles
  extends Pick<ProjectSource, 'readFile'>,
    Partial<Pick<ProjectSource, 'readBytes'>> {
  readTree?(id: string, path: string, depth: number): Promise<unknown>
}

/** Anyone who can commit writes a proof's file, so no path in it may lead out of the proof's folder. */
const innerPath = where(text, (path) => !path.split(/[/\\]/).includes('..'))

const proofFile = record(
  { steps: list(asSent<unknown>), dir: maybe(innerPath), attached: rows(innerPath) },
  { keepRest: true },
)

const folderPaths = rows(
  mapped(
    record({ type: oneOf('folder'), path: maybe(filled), name: maybe(filled) }),
    ({ path, name }) => path ?? (name && `${QA_PROOFS_DIR}/${name}`),
  ),
)

export const qaProofFile = (proof: Pick<QaProof, 'dir'>, name: string): string => `${proof.dir}/${name}`

/** The proofs of the folders whose paths sort last, from the last one on. What cannot be read is left out. */
export async function listQaProofs(files: ProofFiles, workspace: string, max = 12): Promise<QaProof[]> {
  const tree = await files.readTree?.(workspace, QA_PROOFS_DIR, 1).catch(() => [])
  const proofs: QaProof[] = []
  for (const folder of folderPaths(tree).sort().reverse().slice(0, max)) {
    const proof = readJson(await files.readFile(workspace, `${folder}/proof.json`).catch(() => ''), proofFile)
    if (proof) proofs.push({ ...proof, dir: proof.dir?.startsWith(`${folder}/`) ? proof.dir : folder })
  }
  return proofs
}

/** An object address of a proof's file, which the caller revokes; null when the file cannot be read. */
export async function qaProofBlobUrl(
  files: Pick<ProofFiles, 'readBytes'>,
  workspace: string,
  proof: Pick<QaProof, 'dir'>,
  name: string,
): Promise<string | null> {
  // The name may come from a step of the proof, which is passed through unread.
  if (innerPath(name) === undefined) return null
  try {
    const bytes = await files.readBytes?.(workspace, qaProofFile(proof, name))
    return bytes ? await fileAddress(bytes) : null
  } catch {
    return null
  }
}

const shellWord = (word: string) => `'${word.replaceAll("'", "'\\''")}'`

/** The line for a POSIX shell that has an agent prove the scenario. */
export const qaProveCommand = (scenario: string, env = 'local'): string =>
  `crv qa prove --env ${/^[\w.-]+$/.test(env) ? env : shellWord(env)} --scenario ${shellWord(scenario)} --agent`
