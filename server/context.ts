import { rmSync } from 'node:fs'
import type { AccountId } from '@fendles/core/ids/recordId'
import { type Ai, createAi } from './ai/ai'
import { createEmbeddings } from './ai/embeddings'
import type { ForPerson } from './ai/openProvider'
import { createTranscriber, type Transcriber } from './ai/transcriber'
import { type ChatTurns, createChatTurns } from './chat/turns'
import { incomingFolder } from './files/filePaths'
import { findMissingFiles, type MissingFiles } from './files/missingFiles'
import { createPagePictures, type PagePictures } from './files/pagePictures'
import { createStoredFiles, type StoredFiles } from './files/storedFiles'
import { createFiling, type Filing } from './filing/filing'
import { createJobs, type Jobs } from './jobs/jobs'
import { createLibrarianActs, type LibrarianActs } from './librarian/acts/acts'
import { createLinkReader, type LinkReader } from './links/linkReader'
import { createMentions, type Mentions } from './mentions/mentions'
import { createLiveNotes, type LiveNotes } from './notes/liveNotes'
import { type Attempts, createAttempts } from './people/attempts'
import { createDeviceTokens, type DeviceTokens } from './people/deviceTokens'
import { createGuesses, type Guesses } from './people/guesses'
import { createNotificationTargets, type NotificationTargets } from './people/notificationTargets'
import { createPeople, type People } from './people/people'
import { isAiAllowed } from './people/personSettings'
import { createSessions, type Sessions } from './people/sessions'
import { createTickets, type Tickets } from './people/tickets'
import { createTokens, type Tokens } from './people/tokens'
import { createPlaceService, type PlaceService } from './places/placeService'
import { createRecipes, type Recipes } from './recipes/recipes'
import { createRelated, type Related } from './related/related'
import { createMeaning, type Meaning } from './search/meaning'
import type { Settings } from './settings'
import { createShareTables } from './sharing/shares'
import { createSharing, type Sharing } from './sharing/sharing'
import { createSources, type Sources } from './sources/sources'
import { guardAccounts } from './storage/accountGuards'
import { type Database, openDatabase, transaction } from './storage/database'
import { createLibraryTables } from './storage/libraryTables'
import { upgradeTables } from './storage/upgradeTables'
import { createSyncLog, type SyncLog } from './sync/syncLog'
import { createWakeUps, type WakeUps } from './sync/wakeUps'
import { createEarlierPages, type EarlierPages } from './things/earlierPages'
import { type FilmCatalogue, openFilmCatalogue } from './things/filmCatalogue'
import { createLiveTranscription, type LiveTranscription } from './transcription/liveTranscription'

export type ServerContext = {
  settings: Settings
  db: Database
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
  missingFiles: MissingFiles
  links: LinkReader
  pagePictures: PagePictures
  wakeUps: WakeUps
  liveNotes: LiveNotes
  jobs: Jobs
  /** Null if no model is set up. */
  ai: ForPerson<Ai> | null
  transcriber: ForPerson<Transcriber> | null
  liveTranscription: LiveTranscription
  filing: Filing
  sources: Sources
  mentions: Mentions
  earlierPages: EarlierPages
  recipes: Recipes
  films: FilmCatalogue | null
  /** Null if no place service is set up. */
  placeService: PlaceService | null
  related: Related
  librarian: LibrarianActs
  meaning: Meaning
  chat: ChatTurns
  sharing: Sharing
}

export function openContext(settings: Settings): ServerContext {
  const db = openDatabase(settings.dataFolder)
  // In one transaction, because otherwise each new table would wait for the disk.
  const context = transaction(db, () => createContext(db, settings))
  rmSync(incomingFolder(settings.dataFolder), { recursive: true, force: true })
  return context
}

function createContext(db: Database, settings: Settings): ServerContext {
  const changedTables = upgradeTables(db)
  const log = createSyncLog(db)
  createLibraryTables(db, changedTables)
  createShareTables(db)
  const tokens = createTokens(settings.dataFolder)
  const sessions = createSessions(db, tokens)
  const people = createPeople(db)
  const wakeUps = createWakeUps()
  const jobs = createJobs(db, wakeUps)
  const isAllowed = (account: AccountId) => isAiAllowed(db, account)
  const ai = createAi(settings.ai, isAllowed)
  const transcriber = createTranscriber(settings.transcriber, isAllowed)
  const links = createLinkReader(settings.ownSites)
  const pagePictures = createPagePictures({ db, settings, links })
  const files = createStoredFiles(db)
  const filing = createFiling({ db, ai, jobs, wakeUps })
  const sources = createSources({ db, ai, filing, jobs, wakeUps, links, pagePictures })
  const placeService = settings.places === null ? null : createPlaceService(settings.places)
  const mentions = createMentions({ db, ai, files, links, pagePictures, placeService, wakeUps })
  const context = {
    settings,
    db,
    tokens,
    people,
    sessions,
    tickets: createTickets(),
    deviceTokens: createDeviceTokens(db),
    notificationTargets: createNotificationTargets(db),
    attempts: createAttempts(db),
    guesses: createGuesses(db),
    log,
    files,
    missingFiles: findMissingFiles(db, settings),
    links,
    pagePictures,
    wakeUps,
    liveNotes: createLiveNotes({ db, people, sessions, wakeUps }),
    jobs,
    ai,
    transcriber,
    liveTranscription: createLiveTranscription({ tokens, sessions, transcriber }),
    filing,
    sources,
    mentions,
    earlierPages: createEarlierPages({ db, jobs, sources, mentions }),
    recipes: createRecipes({ db, ai, files, jobs, sources, wakeUps }),
    films: settings.films === null ? null : openFilmCatalogue(settings.films, settings.lastingUrl),
    placeService,
    related: createRelated(db, wakeUps),
    librarian: createLibrarianActs(db, wakeUps),
    meaning: createMeaning({
      db,
      files,
      jobs,
      embeddings: createEmbeddings(settings.embeddings, isAllowed),
    }),
    chat: createChatTurns(db),
    sharing: createSharing({ db, files, wakeUps }),
  }
  guardAccounts(db)
  return context
}
