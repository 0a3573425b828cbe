/*
 * Declares the four tools through which a chat model acts beyond plain text: cards, quick replies,
 * documents and small plugins. For each tool, `tool` takes a name, a prompt and a property map,
 * and `object` turns the `required` marks into JSON Schema's `required` list. Counts such as six
 * cards or four chips stand in the prose alone, because none of these schemas sets `minItems` or
 * `maxItems`.
 */
import { anyObject, array, boolean, choice, object, required, string, tool } from './schema'

// The assistant's chat tools stand outside the registry. Their runners are in chatRunners.ts.

export const SHOW_BLOCKS = 'show_blocks'
/**
 * A card needs no more than its name, so `{ name: 'parse' }` passes the schema. `side` is an enum
 * and refuses other words, while `category` is a plain string whose list of words binds nobody but
 * the model.
 */
export const SHOW_BLOCKS_TOOL = tool(
  SHOW_BLOCKS,
  `ПОКАЗАТЬ до шести карточек блоков на мини-канвасе прямо в чате. Вызывай, когда объясняешь структуру,
    поток или предлагаешь сборку, вместо того чтобы перечислять части текстом. Карточку, за именем которой
    нет блока в реестре, помечай как draft. Категорию выбирай по смыслу блока. Ради одного очевидного
    имени канвас не нужен.`,
  {
    blocks: required(
      array(
        object({
          name: required(string('Имя блока: короткое, как идентификатор.')),
          category: string('По смыслу блока: logic, ai, data, integration, io, docs или test.'),
          side: choice(['pure', 'effect'], 'pure только вычисляет, effect действует на внешний мир.'),
          draft: boolean('true, если в реестре за этим именем нет тела блока.'),
        }),
        'Карточки в том порядке, в каком они встанут на канвас; первая — главная.',
      ),
    ),
  },
)

export const OFFER_CHOICES = 'offer_choices'
/**
 * The label is what the chip shows and the prompt is what gets sent, so both are mandatory. An
 * empty `items` array still fits the schema.
 */
export const OFFER_CHOICES_TOOL = tool(
  OFFER_CHOICES,
  `ПРЕДЛОЖИТЬ от двух до четырёх быстрых ответов чипами под твоим сообщением. Вызывай на развилке
    разговора: да или нет, выбор, желание узнать подробнее. Нажатие отправляет prompt чипа как сообщение
    самого человека. Не предлагай чипы, которые лишь повторяют то, что любой напечатал бы и так.`,
  {
    items: required(
      array(
        object({
          label: required(string('Надпись на чипе: от одного до четырёх слов.')),
          prompt: required(string('Реплика, которая отправится по нажатию.')),
        }),
        'От двух до четырёх вариантов.',
      ),
    ),
  },
)

export const CREATE_ARTIFACT = 'create_artifact'
/**
 * `media` may be absent. The schema carries no default, so whoever carries out the call has to
 * apply the text/markdown that the description promises.
 */
export const CREATE_ARTIFACT_TOOL = tool(
  CREATE_ARTIFACT,
  `СОЗДАТЬ документ и открыть его в просмотрщике рядом с чатом. Вызывай для длинного ответа или такого,
    который стоит сохранить (отчёт, справка, страница, план), вместо стены текста в чате. По умолчанию это
    Markdown. HTML-страница должна быть самодостаточной, со встроенными стилями и без сети: просмотрщик
    показывает её в песочнице. Короткие ответы оставляй в чате.`,
  {
    title: required(string('Название документа для человека, а не адрес.')),
    media: choice(['text/markdown', 'text/html'], 'Формат; по умолчанию text/markdown.'),
    text: required(string('Тело документа целиком.')),
  },
)

export const CREATE_PLUGIN = 'create_plugin'
/**
 * `manifest` is an open object: even `{}` fits this schema, and its real shape is told to the
 * model in words. The category names stand both in the tool's prompt and in the manifest's
 * description, so a change to one list needs the same change in the other.
 */
export const CREATE_PLUGIN_TOOL = tool(
  CREATE_PLUGIN,
  `СОБРАТЬ человеку его собственный маленький плагин (трекер, сводку, счётчик, панель над его данными),
    который живёт вкладкой в Corvane. Вызывай, когда просят сделать, а не объяснить. Тело работает в
    изолированной рамке без сети: никаких веб-запросов, сокетов, внешних скриптов и импортов. Точка входа
    одна: QV.register({ async mount(ctx, root) { … } }), где ctx — контекст плагина, а root — корневой
    элемент. Всё внешнее (чтение и добавление карточек доски, заметки, файлы, языковая модель, собственное
    хранилище, уведомления) доступно только через ctx и только там, где человек дал право. Недостающее
    право проси из обработчика клика, назвав id порта (имя и версию) и причину. В needs манифеста пиши
    лишь то, без чего плагин не работает, каждое с причиной: человек прочтёт её, прежде чем разрешить.
    category — ровно одна полка из work, data, dev, talk, money, home, games, utils; с любым другим
    значением клиент отклонит манифест.`,
  {
    manifest: required(
      anyObject(`Манифест: id (автор и имя через точку), version, name, origin: "self", category (work, data,
        dev, talk, money, home, games или utils), provides: { surface: { title, where: "tab" } } и needs
        — список { port, reason }, при необходимости со scope и budget.`),
    ),
    body: required(string('Тело плагина целиком; вызывает QV.register.')),
    ui: string('Начальная разметка корневого элемента, если нужна.'),
  },
)
