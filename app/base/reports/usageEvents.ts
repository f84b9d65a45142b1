import type { PersonId } from '@fendles/core/ids/recordId'
import { USAGE_EVENTS_URL } from '../config/buildConfig'
import type { ScreenVisit } from './createScreenTimer'
import { createReportSender } from './reportSender'

/** Events never contain text written by the person. */
type UsageEvents = {
  /** `first_text_ms` is -1 if no text arrived. */
  chat_answered: {
    first_text_ms: number
    total_ms: number
    outcome: 'ok' | 'error' | 'offline' | 'stopped'
  }
  error_shown:
    | { where: 'toast'; reason: 'failure' }
    | { where: 'search'; reason: 'local' | 'remote' }
    | { where: 'chat'; reason: 'network' | 'stream' }
  fendle_created: { top_level: boolean }
  note_deleted: Record<string, never>
  note_saved: { kind: 'note' | 'task'; source: 'app'; duration_ms: number }
  screen_left: ScreenVisit
  screen_ready: ScreenVisit
  search_ran: { duration_ms: number; result_count: number; query_length: number }
  task_completed: Record<string, never>
}

const send = createReportSender(USAGE_EVENTS_URL)
let person: PersonId | null = null

export const usageEvents = {
  track<Name extends keyof UsageEvents>(name: Name, properties: UsageEvents[Name]): void {
    send({ name, properties, person })
  },
  trackScreen(screen: string): void {
    send({ name: 'screen', properties: { screen }, person })
  },
  identify(personId: PersonId | null): void {
    person = personId
  },
}
