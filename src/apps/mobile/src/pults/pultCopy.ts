/*
 * Holds the words of the pult screens and their tiles in English and Russian, and gives them to
 * the components through one hook.
 */
import { defineCopy } from '../languages/defineCopy'

/**
 * Both languages carry the same keys, so a new key belongs in both. The name, the labels and the
 * placeholder of the built-in pult stand in `PHONE_PULT` and do not change with the language.
 * `ask` appears only where a question tile brings no placeholder.
 */
export const usePultCopy = defineCopy({
  en: {
    pults: 'Pults',
    subtitle: 'shells with a phone version',
    tiles: 'tiles',
    both: 'computer and phone',
    phoneOnly: 'phone only',
    buildYourOwn:
      'Build your own on the computer: SHELL, new shell, "Mobile pult". It shows up here by itself.',
    pult: 'Pult',
    onComputer: 'This one opens on the computer.',
    linkFailed: 'Could not open the link.',
    action: 'action',
    ask: 'Ask BOKO',
    send: 'Send',
    machine: 'Machine',
    noMachine: 'No machine',
    notHere: 'not on this phone yet',
  },
  ru: {
    pults: 'Пульты',
    subtitle: 'шеллы с версией для телефона',
    tiles: 'плиток',
    both: 'компьютер и телефон',
    phoneOnly: 'только телефон',
    buildYourOwn:
      'Свой пульт собирается на компьютере: SHELL, новый шелл, «Мобильный пульт». Он появится здесь сам.',
    pult: 'Пульт',
    onComputer: 'Это открывается на компьютере.',
    linkFailed: 'Не получилось открыть ссылку.',
    action: 'действие',
    ask: 'Спроси BOKO',
    send: 'Отправить',
    machine: 'Машина',
    noMachine: 'Нет машины',
    notHere: 'пока не на телефоне',
  },
})
