/*
 * Turns one finished run into a card: labels and timings first, then the error, the type check,
 * the response and what the worker logged, queried and left waiting. The parts are drawn from the
 * result alone, so a run that failed early simply shows fewer of them. Places in errors and type
 * errors are links that hand a path to the caller, which decides whether it can be opened.
 */
import { parseJson } from '@corvane/core/json'
import { type PocketRunResult, type RunError, resultLabels } from '@corvane/core/pocket/result'
import { StyleSheet, View } from 'react-native'
import { Card, Copyable, Tag } from '../../controls/cards/cardParts'
import { Press } from '../../controls/Press'
import { Caption, Txt } from '../../controls/Txt'
import { useTheme } from '../../theme/useTheme'
import type { FinishedRun } from '../runProject'
import { Code, Lines, Section } from './parts'

interface Opens {
  /** Asked for any path that a result names; the project may not have it. */
  onOpen(path: string): void
}

/**
 * Times are padded to four places, so that 7 and 1250 line up in the monospaced font; longer ones
 * are not cut.
 */
const logLine = ({ at, level, message }: PocketRunResult['logs'][number]) =>
  `${String(at).padStart(4)} ms  ${level}  ${message}`

/**
 * Absent and empty parameters both add nothing to the line; others follow it as JSON.
 */
const sqlLine = ({ ms, sql, params }: PocketRunResult['sql'][number]) =>
  `${ms} ms  ${sql}${params?.length ? `  ${JSON.stringify(params)}` : ''}`

const waitLine = ({ state, reason }: PocketRunResult['waitUntil'][number], index: number) =>
  `${index + 1}. ${state}${reason ? `: ${reason}` : ''}`

/**
 * Only undefined counts as not parsed, so a parsed 0, false or null is still printed as JSON. Text
 * that does not parse is shown as it came.
 */
function pretty(body: string): string {
  const value = parseJson(body)
  return value === undefined ? body : JSON.stringify(value, null, 2)
}

/** What a worker did with one request. */
export function Inspector({ run: { result, tookMs }, onOpen }: { run: FinishedRun } & Opens) {
  // These labels come from the whole result, so that where it ran and how far it can be relied on
  // are shown together.
  const { where, trust, tone } = resultLabels(result)
  const { build, error, typecheck, response, logs, sql, waitUntil } = result
  return (
    <Card name="Result">
      <View aria-live="polite" collapsable={false} style={styles.pills}>
        <Tag label={where} tone="cyber" />
        <Tag label={trust} tone={tone} />
      </View>
      <Caption>{`Run took ${tookMs} ms${build ? ` · build ${build.ms} ms` : ''} · worker ${result.ms} ms`}</Caption>
      {error && <ErrorBox error={error} onOpen={onOpen} />}
      {typecheck && <Typecheck check={typecheck} onOpen={onOpen} />}
      {response && (
        <View style={styles.group}>
          <Txt font="monoBold" size={22} color={response.status < 400 ? 'pos' : 'warn'}>
            {response.status}
          </Txt>
          <Lines lines={Object.entries(response.headers).map(([name, value]) => `${name}: ${value}`)} />
          {response.body !== '' && <Copyable>{pretty(response.body)}</Copyable>}
        </View>
      )}
      <Section name="Logs">
        {logs.length > 0 ? <Lines lines={logs.map(logLine)} /> : <Caption>No logs</Caption>}
      </Section>
      <Section name="SQL">
        {sql.length > 0 ? <Lines lines={sql.map(sqlLine)} /> : <Caption>No SQL in this run</Caption>}
      </Section>
      {waitUntil.length > 0 && (
        <Section name="waitUntil">
          <Lines lines={waitUntil.map(waitLine)} />
        </Section>
      )}
    </Card>
  )
}

/**
 * The place and the stack are both optional. The source line and the stack use a ternary with
 * null, because an empty string left by && would be bare text inside a View, which React Native
 * does not accept.
 */
function ErrorBox({ error: { kind, message, at, stack }, onOpen }: { error: RunError } & Opens) {
  const theme = useTheme()
  return (
    <View style={[styles.group, styles.error, { borderColor: theme.neg }]}>
      <Code selectable color="neg">{`${kind}: ${message}`}</Code>
      {at && (
        <Press role="link" hitSlop={10} onPress={() => onOpen(at.file)}>
          <Code color="ink" style={styles.link}>{`${at.file}:${at.line}:${at.column}`}</Code>
        </Press>
      )}
      {at?.text ? <Code>{`${at.line} | ${at.text}`}</Code> : null}
      {stack ? (
        <Code selectable numberOfLines={8} size={11} color="ink3">
          {stack}
        </Code>
      ) : null}
    </View>
  )
}

function Typecheck({ check, onOpen }: { check: NonNullable<PocketRunResult['typecheck']> } & Opens) {
  const { ok, ms, errors, skipped } = check
  // Worked out even when the check was skipped, but then the reason for skipping is shown in its
  // place.
  const verdict = ok ? `Types OK · ${ms} ms` : `${errors.length} type error(s) · ${ms} ms`
  const drawError = (line: string) => {
    // Takes what stands before the first colon, if a line number and another colon follow:
    // "src/a.ts:4:7 wrong type" links to src/a.ts. A message without such a place, as "src/a.ts:
    // wrong type", stays plain text.
    const path = /^([^:]+):\d+:/.exec(line)?.[1]
    const text = <Code color="neg">{line}</Code>
    return path ? (
      <Press role="link" onPress={() => onOpen(path)}>
        {text}
      </Press>
    ) : (
      text
    )
  }
  return (
    <View style={styles.group}>
      <Txt font="medium" size={13} color="ink2">
        {skipped ? `Types not checked: ${skipped}` : verdict}
      </Txt>
      {errors.length > 0 && <Lines lines={errors} draw={drawError} />}
    </View>
  )
}

const styles = StyleSheet.create({
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  group: { gap: 8 },
  error: { borderWidth: 1, borderRadius: 12, padding: 12 },
  link: { textDecorationLine: 'underline' },
})
