/*
 * Declares the tools through which the model lists, presses and points at interface controls for
 * the person. The action ids that ui_actions lists are what ui_act, the steps of ui_do and
 * ui_point accept. The last three also take the optional record fields that audit builds, spread
 * in beside their own parameters, so a change in audit reaches all three.
 */
import { array, object, required, string, strings, tool } from '../schema'

/**
 * Kept in one place so that the wording is the same in ui_act, where both why and reason carry it,
 * and in the reason of ui_point.
 */
const NOT_PRIVATE = 'Do not copy it from your private reasoning.'

/** What the audit trail keeps of a press, a plan or a hint. */
const audit = (deed: string, aboutReason = '') => ({
  reason: string(
    `One line, written before acting, on why this ${deed} now; kept in the audit trail. ${aboutReason}`,
  ),
  task: string('The issue-tracker key of the task that this serves.'),
  intent: string('The current step, in your own words.'),
  alternatives: strings('What else you considered; may be empty.'),
  decision_ref: string('The id of the recorded decision that this follows from, if any.'),
})

export const UI_ACTIONS = 'ui_actions'
export const UI_ACTIONS_TOOL = tool(
  UI_ACTIONS,
  `ПЕРЕЧИСЛИТЬ действия интерфейса, которые умеет нажимать ui_act: id, название, подсказку и кто решает —
    "free" (ты действуешь сам) или "asks you" (подтверждает человек). Ничего не меняет. Вызывай, когда не
    уверен в id или когда человек спрашивает, что ты умеешь.`,
  {
    query: string('Слово для отбора по id, названию или подсказке; без него весь список.'),
  },
)

export const UI_ACT = 'ui_act'
/**
 * The fields why and reason have different readers: the person sees why in the consent question,
 * and reason goes to the audit trail. audit returns no key called why, so the spread leaves the
 * one above it intact; adding such a key there would replace it. With 'press' as the deed, the
 * text of reason reads "on why this press now".
 */
export const UI_ACT_TOOL = tool(
  UI_ACT,
  `НАЖАТЬ за человека одно действие интерфейса: открыть панель или рейл, сменить поверхность, показать
    карту, запустить тесты. Вызывай, когда просят сделать, а не объяснить. Обратимые действия (панели,
    рейлы, поверхности) выполняются сразу, и человек видит тост "BOKO: …". Об остальных (тесты, сборка,
    новый файл, перезагрузка) его спросят. Отказ — ответ, а не сбой: ничего не строй на действии, которого
    не было. На неоднозначное имя вернётся список кандидатов: назови один id из него.`,
  {
    action: required(
      string('Id действия ("rail.files", "run.tests") или его точное название из ui_actions.'),
    ),
    why: string(
      `Одна строка человеку: зачем это сейчас; видна в вопросе о согласии. Пиши её до действия. ${NOT_PRIVATE}`,
    ),
    ...audit('press', `${NOT_PRIVATE} If absent, why takes its place.`),
  },
)

export const UI_DO = 'ui_do'
/**
 * The audit fields describe the plan as a whole and are given once, beside steps; a step has only
 * its action and an optional why. For steps [{ action: 'rail.files' }, { action: 'run.tests' }]
 * the rail comes first, but since running tests needs consent, the person approves both before the
 * first press.
 */
export const UI_DO_TOOL = tool(
  UI_DO,
  `PERFORM a sequence of interface actions visibly: BOKO moves to each control in turn and presses it
    while a card shows the whole plan; Escape or a click on BOKO cancels the rest. Use it for a wish that
    takes two presses or more, or on "show me how", «покажи как». Consent is asked at most once: if any
    step needs it, the person approves the whole plan up front; otherwise the steps start at once. A plan
    with a step reserved to the person (money, their own consent switches) is refused as a whole. A
    refusal is an ordinary result. The result reports the last step reached; the steps after it were not
    done.`,
  {
    title: string('The plan in a few words, shown on the card.'),
    ...audit('plan'),
    steps: required(
      array(
        object({
          action: required(string('An action id or exact title from ui_actions.')),
          why: string('One line for the person on what this step is for.'),
        }),
        'The presses in order, at most 8.',
      ),
    ),
  },
)

export const UI_POINT = 'ui_point'
/**
 * An action id is accepted here only as the name of a place: at: 'run.tests' shows where that
 * control is and does not run the tests.
 */
export const UI_POINT_TOOL = tool(
  UI_POINT,
  `POINT at a place of the interface: BOKO moves there and shows a single line. Nothing is pressed, so no
    consent is needed. Use it for "where is…", «где находится…», and as a hint for the next step. A place
    without a mark is refused: then say in words where it is.`,
  {
    at: required(string('A mark id or alias from marks_here, such as "panel.problems", or an action id.')),
    say: string('The one line that BOKO shows there.'),
    ...audit('hint', NOT_PRIVATE),
  },
)
