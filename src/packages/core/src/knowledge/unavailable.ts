import { Refusal, type RefusalFacts } from '../refusal'

/** "disabled": the runner lacks the service or has it switched off. */
export type KnowledgeAbsence = 'no_runner' | 'unreachable' | 'disabled' | 'malformed'

export class KnowledgeUnavailable extends Refusal {
  constructor(
    readonly absence: KnowledgeAbsence,
    detail?: string,
    answer?: RefusalFacts,
  ) {
    super(detail ? `${absence}: ${detail}` : absence, answer)
  }
}
