/*
 * Hands two sets of texts, English and Russian, to `defineCopy` and exports the hook that comes of
 * it. Both languages hold the same keys, and a key is of the same kind in both: a plain string, or
 * a function that puts a count into the sentence. A text that is added or changed in one language
 * needs its pair in the other.
 */
import { defineCopy } from '../languages/defineCopy'

/** The texts of the machines tab. */
export const useCopy = defineCopy({
  en: {
    title: 'Machines',
    pults: 'Pults',
    scan: 'Scan QR',
    add: 'Add a machine',
    // The number stands after a colon, so the sentence needs no plural form: 1 and 5 read equally
    // well.
    waiting: (count: number) => `Agents are waiting for your answer: ${count}`,
    loading: 'Looking for your machines…',
    empty:
      'No machines yet. On a computer with Corvane open Devices and click Connect phone, or add a machine with the install line.',
    active: 'active',
    wake: 'Wake',
    waking: 'Waking…',
    loadingSessions: 'Looking at sessions…',
    noSessions: 'Nothing is running there right now.',
    away: 'Sessions show when the machine is online.',
    open: 'Open',
    terminal: 'Terminal',
    answer: (count: number) => `Answer (${count})`,
    ask: 'Ask BOKO',
  },
  ru: {
    title: 'Машины',
    pults: 'Пульты',
    scan: 'Скан QR',
    add: 'Добавить машину',
    // Russian nouns change their form with the number; here the noun stays as it is, since the
    // count comes last.
    waiting: (count: number) => `Агенты ждут твоего ответа: ${count}`,
    loading: 'Смотрю, какие машины есть…',
    empty:
      'Машин пока нет. На компьютере с Corvane открой Devices и нажми Connect phone, или добавь машину строкой установки.',
    active: 'активная',
    wake: 'Разбудить',
    waking: 'Бужу…',
    loadingSessions: 'Смотрю сессии…',
    noSessions: 'Сейчас на ней ничего не идёт.',
    away: 'Сессии видны, когда машина в сети.',
    open: 'Открыть',
    terminal: 'Терминал',
    answer: (count: number) => `Ответить (${count})`,
    ask: 'Спросить BOKO',
  },
})
