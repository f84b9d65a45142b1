import { crashReports } from '../reports/crashReports'

type Details = Record<string, unknown>

/**
 * Messages are names in snake case, usually with an area in front ("notes.delete"). Details can contain ids and causes,
 * but never anything that the person wrote.
 */
export const appLog = {
  warn(message: string, details?: Details): void {
    console.warn(...line(message, details))
    crashReports.log('warn', message, details)
  },
  error(message: string, details?: Details): void {
    console.error(...line(message, details))
    crashReports.log('error', message, details)
  },
  /** Helps to understand a later error. Not printed to the console. */
  event(message: string, details?: Details): void {
    crashReports.log('info', message, details)
  },
}

function line(message: string, details?: Details): unknown[] {
  return details ? [message, details] : [message]
}
