/*
 * Turns whatever was thrown into a flat record of strings and a time, and such a record into the
 * text of a report. Missing facts become empty strings, which the report then leaves out, so a
 * record can be built with little or no context. Message and stack are cut to a fixed length on
 * the way in.
 */
import { fieldsOf } from '@corvane/core/json'
import { filled } from '@corvane/core/read'

export interface CrashRecord {
  message: string
  name: string
  stack: string
  /** The path of the screen on which it happened. */
  route: string
  platform: string
  version: string
  build: string
  at: number
}

type CrashContext = Partial<Pick<CrashRecord, 'route' | 'platform' | 'version' | 'build' | 'at'>>

const MESSAGE_CHARS = 400
const STACK_LINES = 12

/** Anything can be thrown, also what has no text form. */
function textOf(thrown: unknown): string {
  try {
    // Only null and undefined get the fixed words here; String() itself can throw, for example on
    // an object without a prototype.
    return String(thrown ?? 'unknown error')
  } catch {
    return 'unknown error'
  }
}

export function crashRecord(thrown: unknown, context: CrashContext = {}): CrashRecord {
  const { route = '', platform = '', version = '', build = '', at = Date.now() } = context
  const error = fieldsOf(thrown)
  const lines = (filled(error.stack) ?? '').split('\n').slice(0, STACK_LINES)
  return {
    message: (filled(error.message) ?? textOf(thrown)).slice(0, MESSAGE_CHARS),
    name: filled(error.name) ?? 'Error',
    stack: lines
      .map((line) => line.trim())
      .filter(Boolean)
      .join('\n'),
    route,
    platform,
    version,
    build,
    at,
  }
}

/** A crash as the text of a bug note. */
export function crashReportText({
  name,
  message,
  route,
  at,
  platform,
  version,
  build,
  stack,
}: CrashRecord): string {
  // Empty parts are dropped before joining: with only version '1.2' the third line is 'v1.2',
  // without separators. toISOString throws on an invalid time, so `at` must be a valid one.
  return [
    `The app closed itself: ${name}: ${message}`,
    route && `Screen: ${route}`,
    `When: ${new Date(at).toISOString()}`,
    [platform, version && `v${version}`, build && `build ${build}`].filter(Boolean).join(' · '),
    stack && `\n${stack}`,
  ]
    .filter(Boolean)
    .join('\n')
}

export const sameCrash = (previous: CrashRecord | null | undefined, next: CrashRecord): boolean =>
  !!previous &&
  previous.name === next.name &&
  previous.message === next.message &&
  previous.stack === next.stack
