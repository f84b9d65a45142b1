import { rmSync } from 'node:fs'
import type { DatabaseSync } from 'node:sqlite'
import { createAi } from './ai/ai'
import { incomingFolder } from './files/filePlaces'
import { createStoredFiles, type StoredFiles } from './files/storedFiles'
import { createFiling, type Filing } from './filing/filing'
import { createJobs, type Jobs } from './jobs/jobs'
import { createLiveNotes, type LiveNotes } from './notes/liveNotes'
import { type Attempts, createAttempts } from './people/attempts'
import { createDeviceTokens, type DeviceTokens } from './people/deviceTokens'
import { createGuesses, type Guesses } from './people/guesses'
import { createNotificationTargets, type NotificationTargets } from './people/notificationTargets'
import { createPeople, type People } from './people/people'
import { createSessions, type Sessions } from './people/sessions'
import { createTickets, type Tickets } from './people/tickets'
import { createTokens, type Tokens } from './people/tokens'
import type { Settings } from './settings'
import { openDatabase } from './storage/database'
import { createLibraryTables } from './storage/libraryTables'
import { createSyncLog, type SyncLog } from './sync/syncLog'
import { createWakeUps, type WakeUps } from './sync/wakeUps'

/** What every part of the server works with. */
export type ServerContext = {
  settings: Settings
  db: DatabaseSync
  tokens: Tokens
  people: People
  sessions: Sessions
  tickets: Tickets
  deviceTokens: DeviceTokens
  notificationTargets: NotificationTargets
  attempts: Attempts
  guesses: Guesses
  log: SyncLog
  files: StoredFiles
  wakeUps: WakeUps
  liveNotes: LiveNotes
  jobs: Jobs
  filing: Filing
}

export function openContext(settings: Settings): ServerContext {
  const db = openDatabase(settings.dataFolder)
  rmSync(incomingFolder(settings.dataFolder), { recursive: true, force: true })
  const log = createSyncLog(db)
  createLibraryTables(db)
  const tokens = createTokens(settings.dataFolder)
  const sessions = createSessions(db, tokens)
  const wakeUps = createWakeUps()
  const jobs = createJobs(db, wakeUps)
  return {
    settings,
    db,
    tokens,
    people: createPeople(db),
    sessions,
    tickets: createTickets(),
    deviceTokens: createDeviceTokens(db),
    notificationTargets: createNotificationTargets(db),
    attempts: createAttempts(db),
    guesses: createGuesses(db),
    log,
    files: createStoredFiles(db),
    wakeUps,
    liveNotes: createLiveNotes(db, sessions, wakeUps),
    jobs,
    filing: createFiling({ db, ai: createAi(settings.ai), jobs, wakeUps }),
  }
}
