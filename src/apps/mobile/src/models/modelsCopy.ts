/*
 * Supplies the English and Russian wording for a list of models kept on the phone: titles, button
 * labels, download states and failure messages. Both languages carry the same keys, and `free` and
 * `get` are functions, so that each language can put the passed text where its own sentence needs
 * it.
 */
import { defineCopy } from '../languages/defineCopy'

export const useModelsCopy = defineCopy({
  en: {
    title: 'Models on this phone',
    builtIn: 'Corvane built-in list',
    lead: 'A model on this phone answers without a network: nothing leaves the phone. When the cloud is out of reach, the chat asks it by itself.',
    leadInBrowser:
      'Models run inside the Corvane app on your phone. In the browser, the chat answers with Cloud BOKO.',
    // Takes the bare number, because the unit is part of the translation: '3.2' gives "3.2 GB
    // free" here and "Свободно 3.2 ГБ" in Russian.
    free: (gigabytes: string) => `${gigabytes} GB free`,
    forYou: 'for you',
    inChat: 'Answers in chat',
    use: 'Use',
    delete: 'Delete',
    deleteForSure: 'Delete for sure',
    downloading: 'Downloading…',
    // Adds no unit, so the size must bring its own: '~800 MB' gives "Get ~800 MB".
    get: (size: string) => `Get ${size}`,
    failed: 'The download did not finish. Check the network and try again.',
    notDeleted: 'The phone did not let us delete it. Try again.',
  },
  ru: {
    title: 'Модели на телефоне',
    builtIn: 'встроенный список Corvane',
    lead: 'Модель на телефоне отвечает без сети: текст не уходит ни в облако, ни на машину. Когда облако недоступно, чат сам спросит её.',
    leadInBrowser: 'Модели работают в приложении Corvane на телефоне. В браузере чат отвечает облачным BOKO.',
    free: (gigabytes) => `Свободно ${gigabytes} ГБ`,
    forYou: 'для тебя',
    inChat: 'Отвечает в чате',
    use: 'Использовать',
    delete: 'Удалить',
    deleteForSure: 'Точно удалить',
    downloading: 'Скачивается…',
    get: (size) => `Скачать ${size}`,
    failed: 'Скачать не получилось. Проверь сеть и попробуй ещё раз.',
    notDeleted: 'Телефон не дал её удалить. Попробуй ещё раз.',
  },
})
