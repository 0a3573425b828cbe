/*
 * Holds the wording of the permission screens in English and Russian and builds the sentences that
 * need a settings path. Copy is looked up first by kind, status or key and then by language, so a
 * new language has to be filled in at every entry. Components take guide texts through the hook,
 * or call the plain functions when they already hold the language. The path itself comes from the
 * permission model, which keeps its labels in English for both languages.
 */
import { type Lang, useLang } from '../languages/language'
import {
  type PermissionKind,
  type PermissionStatus,
  type PermissionSystem,
  settingsPath,
} from './permissionModel'

/** What each permission serves, and what happens without it. */
export const KIND_COPY: Record<
  PermissionKind,
  Record<Lang, { title: string; why: string; without: string }>
> = {
  notifications: {
    en: {
      title: 'Notifications',
      why: 'Wakes this phone when an agent waits for your decision, a run ends or a reminder is due.',
      without: 'Reminders and approval requests do not ring. You see them only when you open the app.',
    },
    ru: {
      title: 'Уведомления',
      why: 'Будит телефон, когда агент ждёт вашего решения, закончился ран или пора по напоминанию.',
      without: 'Напоминания и запросы на решение не звонят. Вы увидите их, только открыв приложение.',
    },
  },
  microphone: {
    en: {
      title: 'Microphone',
      why: 'Voice notes, talking to BOKO and speaking on calls.',
      without: 'Voice notes, talking to BOKO and calls cannot record. Typing still works.',
    },
    ru: {
      title: 'Микрофон',
      why: 'Голосовые заметки, разговор с BOKO и голос в звонках.',
      without: 'Голосовые заметки, разговор с BOKO и звонки не запишут голос. Текстом писать можно.',
    },
  },
  camera: {
    en: {
      title: 'Camera',
      why: 'Photographing handwritten pages, video notes and feedback, and your video on calls.',
      without: 'Photo and video capture is off. You can still pick existing photos from the library.',
    },
    ru: {
      title: 'Камера',
      why: 'Съёмка рукописных страниц, видеозаметки и отзывы, ваше видео в звонках.',
      without: 'Съёмка фото и видео выключена. Готовые фото из галереи выбрать можно.',
    },
  },
  photos: {
    en: {
      title: 'Photos',
      why: 'Choosing photos and videos for notes and feedback.',
      without: 'Nothing to turn on: the system picker hands Corvane only the files you choose.',
    },
    ru: {
      title: 'Фото',
      why: 'Выбор фото и видео для заметок и отзывов.',
      without: 'Включать нечего: системный выбор отдаёт Corvane только те файлы, что вы выбрали.',
    },
  },
  localNetwork: {
    en: {
      title: 'Local network',
      why: 'Talks to your computer directly over home Wi-Fi, without the relay.',
      without: 'Everything still works through the relay, only a little slower.',
    },
    ru: {
      title: 'Локальная сеть',
      why: 'Говорит с вашим компьютером напрямую по домашнему Wi-Fi, без реле.',
      without: 'Всё работает через реле, чуть медленнее.',
    },
  },
}

/**
 * The record type makes a status without a label, or a label without one of the languages, a
 * compile error.
 */
const STATUS_LABELS: Record<PermissionStatus, Record<Lang, string>> = {
  granted: { en: 'Allowed', ru: 'Разрешено' },
  ask: { en: 'Not asked yet', ru: 'Ещё не спрашивали' },
  blocked: { en: 'Turned off in Settings', ru: 'Выключено в настройках' },
  unknown: { en: 'iOS asks when it is first used', ru: 'iOS спросит при первом использовании' },
  notNeeded: { en: 'Nothing to allow', ru: 'Разрешать нечего' },
}

/**
 * Left without a type annotation so that the keys stay literal and `GuideKey` can be derived from
 * them. The text for failed settings must keep its trailing space, because a path is appended to
 * it as it is.
 */
const GUIDE_TEXTS = {
  'guide.title': { en: 'Permissions', ru: 'Разрешения' },
  'guide.lead': {
    en: 'Corvane asks only for what a feature needs, and each one is optional. Allow now, or later from here.',
    ru: 'Corvane просит только то, что нужно функции, и каждое разрешение необязательно. Разрешите сейчас или позже отсюда.',
  },
  'guide.allow': { en: 'Allow', ru: 'Разрешить' },
  'guide.openSettings': { en: 'Open Settings', ru: 'Открыть настройки' },
  'guide.recheck': { en: 'Check again', ru: 'Проверить снова' },
  'guide.done': { en: 'Done', ru: 'Готово' },
  'guide.later': { en: 'Not now', ru: 'Не сейчас' },
  'guide.settingsFailed': {
    en: 'Could not open Settings. Open it by hand: ',
    ru: 'Не получилось открыть настройки. Откройте их вручную: ',
  },
  'guide.badge': { en: 'Permissions', ru: 'Разрешения' },
  'guide.badgeAttention': { en: 'Some are off', ru: 'Есть выключенные' },
  'guide.badgeOk': { en: 'All set', ru: 'Всё в порядке' },
  'guide.pushBlocked': {
    en: 'Off in Settings. Open Settings to turn it on.',
    ru: 'Выключены в настройках. Откройте настройки, чтобы включить.',
  },
}

/**
 * Follows the table: a new entry is usable at once, and a misspelt key does not compile.
 */
type GuideKey = keyof typeof GUIDE_TEXTS

export const kindTitle = (kind: PermissionKind, lang: Lang): string => KIND_COPY[kind][lang].title
export const statusLabel = (status: PermissionStatus, lang: Lang): string => STATUS_LABELS[status][lang]
/**
 * Needs no hook, so it also works outside a component as long as the caller knows the language.
 */
export const guideText = (key: GuideKey, lang: Lang): string => GUIDE_TEXTS[key][lang]

/**
 * Being a hook, it must be called at the top level of a component; the function it returns may
 * then be used in loops and conditions. That function is new on each render, so as an effect
 * dependency it would run the effect every time.
 */
export function useGuideText(): (key: GuideKey) => string {
  const lang = useLang()
  return (key) => guideText(key, lang)
}

/**
 * For example, `localNetwork` on iOS gives "Settings > Corvane > Local Network", and `camera` on
 * Android gives "Settings > Apps > Corvane > Permissions > Camera".
 */
export const settingsLine = (kind: PermissionKind, os: PermissionSystem): string =>
  settingsPath(kind, os).join(' > ')

/**
 * Joins three parts: what is off, what that costs and where to turn it on. For the microphone on
 * Android in English it starts with "Microphone is off for Corvane." and ends with "Turn it on:
 * Settings > Apps > Corvane > Permissions > Microphone."
 */
export function blockedMessage(kind: PermissionKind, os: PermissionSystem, lang: Lang): string {
  // `without` is inserted as whole sentences, so each copy must bring its own full stop.
  const { title, without } = KIND_COPY[kind][lang]
  // The Russian sentence quotes the title, so the noun keeps its dictionary form and needs no case
  // ending.
  return lang === 'ru'
    ? `Доступ «${title}» выключен для Corvane. ${without} Включите: ${settingsLine(kind, os)}.`
    : `${title} is off for Corvane. ${without} Turn it on: ${settingsLine(kind, os)}.`
}
