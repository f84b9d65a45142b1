import type { PersonId } from '@fendles/core/ids/recordId'
import { CRASH_REPORTS_URL } from '../config/buildConfig'
import { createReportSender } from './reportSender'

type Details = Record<string, unknown>
type LogLevel = 'info' | 'warn' | 'error'

const MAX_LOG_LINES = 50

const send = createReportSender(CRASH_REPORTS_URL)
let person: PersonId | null = null
let lines: Details[] = []

export const crashReports = {
  capture(error: unknown, details: Details = {}): void {
    const { name, message, stack } = error instanceof Error ? error : new Error(String(error))
    send({ name, message, stack, details, person, log: lines })
    lines = []
  },
  log(level: LogLevel, message: string, details?: Details): void {
    if (CRASH_REPORTS_URL)
      lines = [...lines, { level, message, details, at: Date.now() }].slice(-MAX_LOG_LINES)
  },
  /** Times are in milliseconds since 1970. */
  span(name: string, span: { from: number; to: number; attributes: Details }): void {
    send({ span: name, ...span, person })
  },
  identify(personId: PersonId | null): void {
    person = personId
  },
}
