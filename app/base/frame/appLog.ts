import { crashReports } from '../reports/crashReports'

type Details = Record<string, unknown>

/**
 * The app's log. A line is named in snake case, with its area before a dot ("notes.delete"); ids and
 * causes go into the details, and never anything that the person wrote.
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
  /** Worth knowing when an error follows; not worth a line on the console. */
  event(message: string, details?: Details): void {
    crashReports.log('info', message, details)
  },
}

function line(message: string, details?: Details): unknown[] {
  return details ? [message, details] : [message]
}
