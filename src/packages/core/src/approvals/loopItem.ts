import type { Ask } from './asks'

/** One answer button. */
export interface LoopOption {
  id: string
  label: string
  tone?: 'go' | 'stop'
}

/** Anything that waits for the person. */
export interface LoopItem {
  id: string
  source: 'gate' | 'shell' | 'ask' | 'pull' | 'contracts'
  kind: 'approval' | 'question' | 'step' | 'review' | 'decision' | 'contract'
  title: string
  detail?: string
  who?: string
  where?: string
  /** 0 when unknown. */
  at: number
  /** An agent or a run waits on the answer. */
  blocking: boolean
  answers: LoopOption[]
  /** What to open for the item. */
  open?: string
  /** What the person may type: a comment that is sent with a button, or an answer in their own words. */
  reply?: 'comment' | 'answer'
  /** What to answer; `also` names the older asks that were folded into the item. */
  ref: { id: string; lane?: string; also?: string[] }
  orphaned?: true
  expired?: boolean
  level?: number
  repeats?: number
  humanLoop?: Ask['humanLoop']
}

export const option = (id: string, label: string, tone?: LoopOption['tone']): LoopOption => ({
  id,
  label,
  ...(tone && { tone }),
})

/** The texts that are not empty. */
export const present = <Name extends string>(texts: Record<Name, string | undefined>) =>
  Object.fromEntries(Object.entries(texts).filter(([, text]) => text)) as { [name in Name]?: string }
