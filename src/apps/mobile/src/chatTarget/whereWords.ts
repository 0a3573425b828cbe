/*
 * Holds the English and Russian texts for choosing a place and a model, one table for words and
 * one for reasons. Components read them through useWhereWords in the current language, while
 * whereWord and reasonText take the language as an argument. The reasons are keyed by WhereReason,
 * so a code found in a result becomes a sentence by plain lookup.
 */
import { defineCopy } from '../languages/defineCopy'
import type { Lang } from '../languages/language'
import type { WhereReason } from './resolveWhere'

/**
 * Both languages carry the same keys. WhereWord is drawn from this table, so a key renamed here
 * has to be renamed at its callers too.
 */
const useWords = defineCopy({
  en: {
    title: 'Where and with what',
    subtitleChat: 'Where BOKO thinks for this chat',
    subtitleMachine: 'The machine this work lives on',
    place: 'where',
    model: 'with what',
    auto: 'Auto',
    autoNote: 'talk on the phone · work on your computer · cloud as a spare',
    cloud: 'Cloud',
    cloudNote: 'works anywhere · the request leaves your devices',
    phone: 'This phone',
    phoneNote: 'private and offline · no tools',
    online: 'online',
    asleep: 'asleep',
    offline: 'off the air',
    revoked: 'Access revoked. You can let it back in from Devices.',
    wake: 'Wake',
    waking: 'Waking…',
    noMachines: 'No computer is paired yet. Pair one and it shows up here.',
    pair: 'Pair a computer',
    devices: 'All devices',
    noModels: 'BOKO picks the model for each request.',
    download: 'Download the model',
    now: 'now',
  },
  ru: {
    title: 'Где и чем',
    subtitleChat: 'Где думает BOKO в этом чате',
    subtitleMachine: 'Машина, на которой живёт эта работа',
    place: 'где',
    model: 'чем',
    auto: 'Авто',
    autoNote: 'разговор на телефоне · работа на компьютере · облако про запас',
    cloud: 'Облако',
    cloudNote: 'работает везде · запрос уходит с устройств',
    phone: 'Этот телефон',
    phoneNote: 'приватно и без сети · без инструментов',
    online: 'на связи',
    asleep: 'спит',
    offline: 'не на связи',
    revoked: 'Доступ отозван. Вернуть его можно в устройствах.',
    wake: 'Разбудить',
    waking: 'Будим…',
    noMachines: 'Компьютер ещё не подключён. Подключи его, и он появится здесь.',
    pair: 'Подключить компьютер',
    devices: 'Все устройства',
    noModels: 'Модель под каждую просьбу выбирает BOKO.',
    download: 'Скачать модель',
    now: 'сейчас',
  },
})

/**
 * The Record type demands a sentence for each WhereReason, so a new reason does not compile until
 * it has its text. node_missing and model_gone speak of a replacement because resolveWhere gives
 * them as fallbacks, while provider_not_ready has to read well both as a fallback and as a block.
 * The node_offline text promises that nothing goes to the cloud, and resolveMachine keeps to it: a
 * chosen machine that is offline stays the place, with the reason beside it.
 */
const useReasons = defineCopy<Record<WhereReason, string>>({
  en: {
    no_machine: 'No computer is paired.',
    machines_unknown: 'Your computers could not be listed.',
    node_missing: 'The computer you chose is no longer paired. Using this one instead.',
    node_offline: 'Off the air. Nothing is sent to the cloud instead; pick another place or wait for it.',
    node_asleep: 'Asleep. Wake it, or pick another place.',
    node_not_approved: 'Waiting for your yes in Devices.',
    provider_not_ready: 'Not signed in on this computer. Sign in there once.',
    provider_not_installed: 'Install on the machine',
    model_gone: 'The saved model is no longer offered. Using this one instead.',
    phone_model_missing: 'The on-device model is not downloaded yet.',
  },
  ru: {
    no_machine: 'Компьютер не подключён.',
    machines_unknown: 'Не удалось узнать, какие компьютеры подключены.',
    node_missing: 'Выбранный компьютер больше не подключён. Взят этот.',
    node_offline: 'Не на связи. В облако вместо него ничего не уходит: выбери другое место или дождись его.',
    node_asleep: 'Спит. Разбуди его или выбери другое место.',
    node_not_approved: 'Ждёт твоего «да» в устройствах.',
    provider_not_ready: 'На этом компьютере не выполнен вход. Войди там один раз.',
    provider_not_installed: 'Установи на компьютере',
    model_gone: 'Сохранённой модели больше нет в списке. Взята эта.',
    phone_model_missing: 'Модель на телефон ещё не скачана.',
  },
})

type WhereWord = keyof ReturnType<typeof useWords>

/**
 * For code outside a component, where useWords cannot be called as a hook.
 */
export const whereWord = (key: WhereWord, lang: Lang): string => useWords.of(lang)[key]

export const reasonText = (reason: WhereReason, lang: Lang): string => useReasons.of(lang)[reason]

/** The word of a key and the sentence of a reason, in the current language. */
export function useWhereWords() {
  const words = useWords()
  const reasons = useReasons()
  return { w: (key: WhereWord) => words[key], why: (reason: WhereReason) => reasons[reason] }
}
