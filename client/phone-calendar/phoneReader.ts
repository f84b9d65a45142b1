import { copyShapeNeedsUpdate } from '@fendles/core/events/phone-calendar/copyShape'
import { isConnecting, phoneCalendar } from '../writes/events/phoneCalendar'
import { type ReadingPorts, readPhoneCalendar } from './readPhoneCalendar'
import type { StoreReadReason } from './requestStoreRead'

const FRONT_GAP_MS = 60_000
/** With more than that to send, waiting for it would take too long. */
const FEW_CHANGES = 200
const SYNC_LIMIT_MS = 6000

type ReaderPorts = Omit<ReadingPorts, 'mayRead'> & {
  /** Tells this phone from the person's others. Fails while the phone keeps that to itself. */
  installId: () => Promise<string>
  /** Whether the library can take events now. With half of it downloaded, known ones would seem new. */
  isReady: () => Promise<boolean>
  /** The days that screens show just now. */
  shownDays: () => Iterable<string>
  countWaiting: () => Promise<number>
  send: () => Promise<void>
  /** Sends, and downloads all that is new. False when that didn't succeed. */
  refresh: () => Promise<boolean>
  /** Hears of readings that failed so badly that not even their facts tell. */
  onError: (error: unknown) => void
}

/** Reads the phone's calendar whenever it is asked to, one reading at a time. */
export function createPhoneReader(ports: ReaderPorts) {
  const { library, now } = ports
  let isOver = false
  let running: Promise<void> | null = null
  let waiting: StoreReadReason[] = []
  let startedAt = Number.NEGATIVE_INFINITY

  async function mayRead(): Promise<boolean> {
    if (isOver || !(await ports.isReady())) return false
    // At once, as it is asked before each write, and a turn at the file may take a while.
    const [connection, isUnsettled, installId] = await Promise.all([
      phoneCalendar(library.db),
      isConnecting(library.db),
      ports.installId().catch(() => null),
    ])
    if (!connection || connection.status === 'disconnected') return false
    if (copyShapeNeedsUpdate(connection.copyShape) || isUnsettled) return false
    return installId !== null && connection.readerDevice === installId
  }

  async function readFor(reasons: readonly StoreReadReason[]): Promise<void> {
    if (!(await mayRead())) return
    const isUnseen = reasons.every((reason) => reason === 'background')
    if (isUnseen) {
      // There will be a next time. Now an older library might be taken to the phone.
      if (!(await within(SYNC_LIMIT_MS, ports.refresh))) return
    } else if ((await ports.countWaiting()) <= FEW_CHANGES) {
      await within(SYNC_LIMIT_MS, () => ports.send().then(() => true))
    }
    await readPhoneCalendar({ ...ports, mayRead }, isUnseen ? [] : ports.shownDays())
  }

  async function readWhileAsked(): Promise<void> {
    while (waiting.length > 0 && !isOver) {
      const reasons = waiting
      waiting = []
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
    /** Resolves once a reading that began after the call has ended, however it went. */
    request(reason: StoreReadReason): Promise<void> {
      const sinceMs = now() - startedAt
      // After the clock was set back, nobody knows how long ago that was.
      const isFresh = sinceMs >= 0 && sinceMs < FRONT_GAP_MS
      if (isOver || (reason === 'front' && running === null && isFresh)) return Promise.resolve()
      waiting.push(reason)
      running ??= readWhileAsked()
      return running
    },

    mayRead,
    isReading: () => running !== null,

    /** What runs ends before it next writes. */
    async stop(): Promise<void> {
      isOver = true
      await running
    },
  }
}

/** False when it fails or takes longer. */
async function within(ms: number, work: () => Promise<boolean>): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<boolean>((resolve) => {
    timer = setTimeout(() => resolve(false), ms)
  })
  try {
    return await Promise.race([work(), tooLate])
  } catch {
    return false
  } finally {
    clearTimeout(timer)
  }
}
