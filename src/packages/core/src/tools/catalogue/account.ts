/*
 * Declares three account tools for a language model, each as an exported name and a definition
 * built from that name, a description and its arguments. The descriptions are instructions that
 * the model reads, so a change of wording can change what it does. Nothing here carries a tool
 * out.
 */
import { choice, number, required, string, tool } from '../schema'

export const COMPUTE_PLAN = 'compute_plan'
/**
 * The model is told that this call only gives advice, so it can be made before any work is
 * committed. `kind` and `tokens` are required; leaving out the deadline means within the day.
 */
export const COMPUTE_PLAN_TOOL = tool(
  COMPUTE_PLAN,
  `ASK the balancer of the person's compute (subscriptions, prepaid balances, local models and Vesk)
    which rail should take a piece of your own work, or how to split it across rails. Call it before large
    work starts. Changes nothing and reserves nothing. The answer says why in one line: repeat that line
    to the person.`,
  {
    kind: required(choice(['analysis', 'bulk', 'indexing', 'decide', 'background'], 'What the work is.')),
    tokens: required(number('The estimated size in tokens, input and output together.')),
    deadline_minutes: number('How long the work may take, in minutes. Absent: within the day.'),
  },
)

export const CONNECT_BOUGHT_ACCESS = 'connect_bought_access'
/**
 * The Russian text tells the model that it sees a label in place of the token and must pass on the
 * reference, such as "secret-1", as `token_ref`. It also leaves the switch of the main chat source
 * to the person alone. Keep both rules when rewording.
 */
export const CONNECT_BOUGHT_ACCESS_TOOL = tool(
  CONNECT_BOUGHT_ACCESS,
  `ПОДКЛЮЧИТЬ доступ к модели, купленный у реселлера, когда человек прислал в сообщении HTTPS-адрес и
    токен. Самого токена ты не видишь: он заменён меткой в скобках с его сокращением (первые символы,
    многоточие, последние четыре) и ссылкой вида "secret-1". Передай эту ссылку и никогда не выдумывай
    токен. Corvane берёт адрес из того же сообщения, сам проверяет доступ и распознаёт формат API
    (Anthropic или OpenAI) и модели. В ответе будут формат, модель, лимит и предупреждение: коротко
    перескажи их и спроси, сделать ли этот доступ основным источником чата. Источник переключает только
    человек, словом «да» или кнопкой; ты — никогда.`,
  {
    base_url: string('Необязательно: адрес из сообщения человека. Любой другой будет отклонён.'),
    token_ref: required(string('Ссылка на токен из метки в сообщении, например "secret-1".')),
    rpm: number('Запросов в минуту, если человек назвал лимит.'),
    model: string('Имя модели, если человек его назвал; иначе Corvane выберет из списка реселлера.'),
    label: string('Как назвать доступ (реселлер, площадка), если человек это сказал.'),
  },
)

export const FEEDBACK_REPORT = 'feedback_report'
/**
 * The draft is all that the model supplies; the person checks and sends it. The limit of 2000
 * characters is told to the model in words.
 */
export const FEEDBACK_REPORT_TOOL = tool(
  FEEDBACK_REPORT,
  `DRAFT a report of a bug or a wish from the conversation and open it in the person's feedback composer.
    Call it when they complain that something is broken or ask you to report something. Write in their
    voice: what they did, what they saw, what they expected. Nothing is sent: the person checks the draft,
    may attach a screenshot or a screen recording, and presses "Send". It needs a signed-in person;
    otherwise nothing happens and the result says why.`,
  {
    text: required(string("The draft in the person's language, at most 2000 characters.")),
  },
)
