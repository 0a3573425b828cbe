/*
 * Turns the state of a call into words in the person's language. `statusKey` picks a key from the
 * phase, and `callText` or `useCallText` looks it up in the copy. Where `statusKey` gives null,
 * the call screen has the time to show, which `clock` formats.
 */
import { stopwatch } from '@corvane/core/text/clock'
import { defineCopy } from '../languages/defineCopy'
import type { Lang } from '../languages/language'
import type { CallState } from './callState'

/**
 * The `on` and `off` of a key are the present state, while the words name what a tap does:
 * `call.mic.on` reads "Mute". The tails under `call.end.` are the values of `CallEnd`, and
 * `statusKey` builds keys from them. The Russian addresses the person informally.
 */
const useCopy = defineCopy({
  en: {
    'call.incoming': 'Incoming call',
    'call.calling': 'Calling…',
    'call.connecting': 'Connecting…',
    'call.reconnecting': 'Connection lost. Trying again…',
    'call.moving': 'This network blocks a direct call. Moving to a room…',
    'call.someone': 'Teammate',
    'call.mic.on': 'Mute',
    'call.mic.off': 'Unmute',
    'call.speaker.on': 'Speaker off',
    'call.speaker.off': 'Speaker',
    'call.camera.on': 'Camera off',
    'call.camera.off': 'Camera',
    'call.hangup': 'Hang up',
    'call.close': 'Close',
    'call.peerMuted': 'Their microphone is off',
    'call.cameraTrouble': 'Could not open the camera. Allow it for Corvane in Settings.',
    'call.end.hangup': 'The call ended',
    'call.end.declined': 'Declined',
    'call.end.noAnswer': 'No answer',
    'call.end.limit': 'The call reached its time limit',
    'call.end.failed': 'Could not connect. Try calling again.',
    'call.end.lost': 'The connection was lost. Try calling again.',
    'call.end.device': 'Could not open the microphone. Allow it for Corvane in Settings.',
    'call.end.gone': 'They already hung up',
    'call.end.moved': 'The call continues in a room',
  },
  ru: {
    'call.incoming': 'Входящий звонок',
    'call.calling': 'Звоню…',
    'call.connecting': 'Соединяем…',
    'call.reconnecting': 'Связь потеряна, пробуем снова…',
    'call.moving': 'Сеть не даёт соединиться напрямую. Переезжаем в комнату…',
    'call.someone': 'Коллега',
    'call.mic.on': 'Выключить микрофон',
    'call.mic.off': 'Включить микрофон',
    'call.speaker.on': 'Выключить динамик',
    'call.speaker.off': 'Динамик',
    'call.camera.on': 'Выключить камеру',
    'call.camera.off': 'Камера',
    'call.hangup': 'Отбой',
    'call.close': 'Закрыть',
    'call.peerMuted': 'У собеседника выключен микрофон',
    'call.cameraTrouble': 'Не удалось открыть камеру. Разреши её для Corvane в Настройках.',
    'call.end.hangup': 'Звонок закончился',
    'call.end.declined': 'Отклонил',
    'call.end.noAnswer': 'Не ответил',
    'call.end.limit': 'Разговор упёрся в лимит времени',
    'call.end.failed': 'Не удалось соединиться. Попробуй позвонить ещё раз.',
    'call.end.lost': 'Связь пропала. Попробуй позвонить ещё раз.',
    'call.end.device': 'Не удалось открыть микрофон. Разреши его для Corvane в Настройках.',
    'call.end.gone': 'Звонящий уже положил трубку',
    'call.end.moved': 'Разговор продолжается в комнате',
  },
})

/**
 * Derived from the copy, so a key that is missing there does not compile, including those that
 * `statusKey` puts together.
 */
type CallKey = keyof ReturnType<typeof useCopy>

export const callText = (key: CallKey, lang: Lang): string => useCopy.of(lang)[key]

/**
 * The returned function is new on each render, so an effect that depends on it would run each
 * time.
 */
export function useCallText(): (key: CallKey) => string {
  const copy = useCopy()
  return (key) => copy[key]
}

/** What the call screen says of a call; nothing where it shows the time instead. */
export function statusKey({ phase, end }: CallState): CallKey | null {
  // There is no default: under strict null checks a new phase without a case fails to compile.
  switch (phase) {
    case 'incoming':
    case 'connecting':
    case 'reconnecting':
    case 'moving':
      // These phases are spelled like the tails of their keys, so renaming one means renaming its
      // copy too.
      return `call.${phase}`
    case 'outgoing':
      return 'call.calling'
    case 'accepting':
      // The person has already answered, so the wait for the hub reads the same as the wait for
      // media.
      return 'call.connecting'
    case 'ended':
      // An end without a reason reads as an ordinary hang-up; `lost` gives `call.end.lost`.
      return `call.end.${end ?? 'hangup'}`
    case 'talking':
    case 'idle':
      return null
  }
}

/** A duration as "1:05", or as "1:02:05" from an hour on. */
export const clock = (ms: number): string => stopwatch(ms / 1000)
