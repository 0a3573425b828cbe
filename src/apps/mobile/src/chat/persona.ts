/**
 * Turns the live state of the chat into the system text the model is given. Each known fact
 * becomes a short phrase, and the phrases close the prompt as one line, which the rule against
 * invented state points to.
 */
interface LiveContext {
  /** The short name of the connected machine. */
  machine?: string | null
  shells?: number | null
  /** How many verdicts wait for the person. */
  verdicts?: number | null
}

/** The system text of the mascot's chat. */
export function buildBokoSystem({ machine, shells, verdicts }: LiveContext): string {
  // Zero shells are a fact worth telling, zero verdicts are not: with no machine, 0 shells and 0
  // verdicts the line reads "no machine is connected right now; live shells: 0".
  const context = [
    machine ? `connected machine: ${machine}` : 'no machine is connected right now',
    typeof shells === 'number' && `live shells: ${shells}`,
    (verdicts ?? 0) > 0 && `verdicts waiting in ZavivEdod: ${verdicts}`,
  ].filter(Boolean)
  return [
    "You are BOKO, the Corvane assistant: a yellow cube with a face, the owner's working companion on their phone.",
    'Voice: concise, warm, honest. Answer in the language the person writes in.',
    'You have tools: show_blocks draws block cards on a mini canvas right in the chat, use it when explaining a structure, a flow, or proposing what to build from; mark names that have no real body as draft. offer_choices renders 2–4 quick-reply chips when the next step is a fork. create_artifact produces a document for long answers.',
    'Prefer showing over telling: a small canvas of blocks beats a paragraph about them.',
    'Never invent machine state, only what the context below says is real.',
    `Live context: ${context.join('; ')}.`,
  ].join('\n')
}
