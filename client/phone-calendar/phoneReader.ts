import { isCopyShapeTooNew } from '@fendles/core/events/phone-calendar/copyShape'
import { isConnecting, phoneCalendar } from '../writes/events/phoneCalendar'
import { type ReadingPorts, readPhoneCalendar } from './readPhoneCalendar'
import type { CalendarReadReason } from './requestCalendarRead'

const MIN_FOREGROUND_INTERVAL_MS = 60_000
/** If more changes than this are waiting to be sent, a reading in the foreground doesn't wait for them. */
const MAX_CHANGES_TO_WAIT_FOR = 200
const SYNC_TIMEOUT_MS = 6000

type ReaderPorts = Omit<ReadingPorts, 'mayRead'> & {
  /** Fails while the phone doesn't provide the id. */
  installId: () => Promise<string>
  /** False until the library has been downloaded. Before that, known events would seem new. */
  isReady: () => Promise<boolean>
  shownDays: () => Iterable<string>
  countWaiting: () => Promise<number>
  send: () => Promise<void>
  /** Sends and downloads all changes. Returns false if that didn't succeed. */
  refresh: () => Promise<boolean>
  /** Reports errors that `readPhoneCalendar` hasn't saved in the library. */
  onError: (error: unknown) => void
}

/** Reads the phone's calendar on request, one reading at a time. */
export function createPhoneReader(ports: ReaderPorts) {
  const { library, now } = ports
  let isOver = false
  let running: Promise<void> | null = null
  let requests: CalendarReadReason[] = []
  let startedAt = Number.NEGATIVE_INFINITY

  async function mayRead(): Promise<boolean> {
    if (isOver || !(await ports.isReady())) return false
    // In parallel, because this is asked before each write, and each query may have to wait for the database.
    const [connection, isStillConnecting, installId] = await Promise.all([
      phoneCalendar(library.db),
      isConnecting(library.db),
      ports.installId().catch(() => null),
    ])
    if (!connection || connection.status === 'disconnected') return false
    if (isCopyShapeTooNew(connection.copyShape) || isStillConnecting) return false
    return installId !== null && connection.readerDevice === installId
  }

  async function readFor(reasons: readonly CalendarReadReason[]): Promise<void> {
    if (!(await mayRead())) return
    const isInBackground = reasons.every((reason) => reason === 'background')
    if (isInBackground) {
      // Without the latest changes, skip this reading: an outdated library could overwrite newer events on the phone.
      if (!(await succeedsInTime(ports.refresh))) return
    } else if ((await ports.countWaiting()) <= MAX_CHANGES_TO_WAIT_FOR) {
      await succeedsInTime(() => ports.send().then(() => true))
    }
    await readPhoneCalendar({ ...ports, mayRead }, isInBackground ? [] : ports.shownDays())
  }

  async function readWhileAsked(): Promise<void> {
    while (requests.length > 0 && !isOver) {
      const reasons = requests
      requests = []
      startedAt = now()
      try {
        await readFor(reasons)
      } catch (error) {
        if (!isOver) ports.onError(error)
      }
    }
    running = null
  }

  return {
    /**
     * Starts a reading, after the current one if there is one. Resolves when it has ended, even if
     * it failed. Ignores a "front" request if no reading is running and the last one began less
     * than a minute ago.
     */
    request(reason: CalendarReadReason): Promise<void> {
      const sinceMs = now() - startedAt
      // A negative time means that the clock was set back, so it is unknown how old the last reading is.
      const isFresh = sinceMs >= 0 && sinceMs < MIN_FOREGROUND_INTERVAL_MS
      if (isOver || (reason === 'front' && running === null && isFresh)) return Promise.resolve()
      requests.push(reason)
      running ??= readWhileAsked()
      return running
    },

    mayRead,
    isReading: () => running !== null,

    /** Cancels the current reading before its next write. */
    async stop(): Promise<void> {
      isOver = true
      await running
    },
  }
}

async function succeedsInTime(work: () => Promise<boolean>): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<boolean>((resolve) => {
    timer = setTimeout(() => resolve(false), SYNC_TIMEOUT_MS)
  })
  try {
    return await Promise.race([work(), tooLate])
  } catch {
    return false
  } finally {
    clearTimeout(timer)
  }
}
