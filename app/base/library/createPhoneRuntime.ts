import { afterFirstReads } from '@fendles/client/database/afterFirstReads'
import type { DatabasePlatform } from '@fendles/client/database/openDatabaseFile'
import type { FileStorage } from '@fendles/client/files/libraryFiles'
import { removeLeftoverFiles } from '@fendles/client/files/removeLeftoverFiles'
import { bringLibrary } from '@fendles/client/library/bringLibrary'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { setOlderLibraryAside } from '@fendles/client/library/older/migrateOlderLibrary'
import type { OlderLibrary } from '@fendles/client/library/older/olderLibrary'
import { openClient } from '@fendles/client/library/openClient'
import { removeOtherLibraries } from '@fendles/client/library/otherLibraries'
import { findUnsentInFile } from '@fendles/client/library/stored/findUnsentInStoredFiles'
import type { UnsentApproval } from '@fendles/client/library/unsentWork'
import {
  accountSlug,
  databaseFileName,
  earlierFileName,
  parseDatabaseFileName,
} from '@fendles/client/schema/libraryFile'
import type { Api } from '@fendles/client/sync/api'
import type { Network } from '@fendles/client/sync/network'
import { problemOf } from '@fendles/client/sync/syncProblem'
import { createFetchTokenApi, withTokenTimeLimit } from '@fendles/client/sync/syncTokens'
import { withTimeLimit } from '@fendles/client/sync/withTimeLimit'
import type { AccountId, PersonId } from '@fendles/core/ids/recordId'
import { createListeners } from '@fendles/core/values/createListeners'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import type { LibraryRegistry } from './libraryRegistry'
import {
  afterClearing,
  DELETED_BUT_SIGNED_IN,
  DELETED_ELSEWHERE,
  earlierLibraryTrouble,
  fileTrouble,
  type LibraryTrouble,
  NOT_REMOVED,
  otherAccountTrouble,
  type RecoveryChoice,
  SIGN_IN_TROUBLE,
  SIGN_OUT_FAILED,
  storageTrouble,
} from './libraryTrouble'
import { createOlderSteps } from './older/olderSteps'
import { connectPhoneClient } from './phoneClient'
import { ClearRefusedError, deleteFilesOf, emptyLibrary } from './removeLibrary'
import type { UnfinishedClearing } from './unfinishedClearing'

export type LibraryState =
  /** `isUpdating`: data from an older file is being migrated, which takes a while for a large library. */
  | { kind: 'opening'; isUpdating?: boolean }
  | { kind: 'open'; client: LibraryClient; person: PersonId }
  | { kind: 'trouble'; trouble: LibraryTrouble }
  | { kind: 'signing_out' }
  /** Nobody is signed in. */
  | { kind: 'closed' }

/** Background work of a feature while a library is open. */
export type UpkeepJob = (client: LibraryClient) => () => void

/**
 * Cleans up a feature's data after a library was closed. "kept" means that the library's file stays on the phone,
 * "cleared" that it is deleted.
 */
export type ClosingStep = (how: 'kept' | 'cleared') => void | Promise<void>

export type LibraryDuties = {
  jobs: UpkeepJob[]
  closingSteps: ClosingStep[]
  /** After signing out, the app must call `start(null)` on the runtime. */
  signOut(): Promise<unknown>
  /** Finishes a sign-out that another window began before it was closed. */
  finishSignOut(): Promise<void>
  /** Of the person who is signed in. */
  emailAddress(): string | null
}

export type RuntimePorts = LibraryDuties & {
  platform: DatabasePlatform
  fileStorage: FileStorage
  api: Api
  network: Network
  copies: LibraryRegistry
  unfinishedClearing: UnfinishedClearing
  /** The library of builds from before the first release. Null on platforms that had no such builds. */
  olderLibrary: OlderLibrary | null
  dropUnknownFields?: boolean
  onError(source: string, error: unknown): void
}

export type PhoneRuntime = ReturnType<typeof createPhoneRuntime>

const SIGN_OUT_TIMEOUT_MS = 10_000
/** If the server rejects the sign-in within this time after the library opened, an error page replaces the screens. */
const JUST_OPENED_MS = 10_000

/** Opens, closes and deletes the signed-in person's library on this phone, one operation at a time. */
export function createPhoneRuntime(ports: RuntimePorts) {
  const { platform, fileStorage, api, network, copies, dropUnknownFields, onError } = ports
  const { unfinishedClearing } = ports
  const tokens = withTokenTimeLimit(createFetchTokenApi(api))
  const older = createOlderSteps(ports)
  const listeners = createListeners()
  const inTurn = createSerialQueue()
  let state: LibraryState = { kind: 'opening' }
  /** Undefined until the sign-in is known. */
  let person: PersonId | null | undefined
  /** Also set while an error page hides an open library. */
  let currentClient: LibraryClient | null = null
  let latestRequest = new AbortController()
  let isCleared = false
  let stopJobs = () => {}
  let stopWatching = () => {}
  /** Set while this phone is deleting the account. Called if the server reports the deletion. */
  let onOwnDeletion: (() => void) | null = null

  function publish(next: LibraryState): void {
    stopJobs()
    state = next
    if (next.kind === 'open') isCleared = false
    connectPhoneClient(next.kind === 'open' ? next.client : null)
    stopJobs = next.kind === 'open' ? startJobs(next.client) : () => {}
    listeners.tell()
  }

  function startJobs(client: LibraryClient): () => void {
    let isOver = false
    let stops: (() => void)[] = []
    void afterFirstReads(client).then(() => {
      if (!isOver) stops = ports.jobs.flatMap((job) => startJob(job, client))
    })
    return () => {
      isOver = true
      for (const stop of stops) stop()
    }
  }

  function startJob(job: UpkeepJob, client: LibraryClient): (() => void)[] {
    try {
      return [job(client)]
    } catch (error) {
      onError('library upkeep', error)
      return []
    }
  }

  const publishTrouble = (trouble: LibraryTrouble) =>
    publish({ kind: 'trouble', trouble: isCleared ? afterClearing(trouble) : trouble })

  /** The results of earlier calls are ignored. */
  function begin(work: (signal: AbortSignal) => Promise<LibraryTrouble | null>): Promise<void> {
    latestRequest.abort()
    latestRequest = new AbortController()
    const { signal } = latestRequest
    publish({ kind: 'opening' })
    return inTurn(async () => {
      if (signal.aborted) return
      const trouble = await work(signal).catch((failure) => {
        onError('opening the library', failure)
        // If the file was damaged or another window has taken it over in the meantime, that is the real reason.
        const problem = currentClient?.status.getSnapshot().storageProblem
        return problem ? storageTrouble(problem) : fileTrouble(failure)
      })
      if (signal.aborted) return
      if (trouble) publishTrouble(trouble)
      else if (currentClient && person) {
        publish({ kind: 'open', client: currentClient, person })
        watchForTrouble(currentClient)
      } else publish({ kind: 'closed' })
    })
  }

  /**
   * Returns null if the library is open, or if nobody is signed in. `discard` is the unsent work that the person agreed
   * to lose. `takeOver` asks another window to close the library.
   */
  async function open(
    signal: AbortSignal,
    { discard, takeOver }: { discard?: UnsentApproval; takeOver?: boolean } = {},
  ): Promise<LibraryTrouble | null> {
    await closeCurrent('kept')
    const owner = person
    if (!owner) {
      if (unfinishedClearing.exists())
        await finishClearing().catch((error) => onError('clearing the device', error))
      return null
    }
    // An interrupted clearing isn't continued, because the person sees that their library is still here.
    if (unfinishedClearing.exists()) unfinishedClearing.end()

    const files = await platform.listDatabaseFiles()
    let userId = copies.forPerson(owner)
    if (userId === null || !files.some(isLibraryOf(userId))) {
      try {
        userId = (await tokens.fetchToken(signal)).userId
      } catch (failure) {
        return SIGN_IN_TROUBLE[problemOf(failure).kind]
      }
      copies.record(owner, userId)
    }

    const earlier = earlierLibraries(userId, files)
    if (earlier.length > 0 && !discard) {
      const unsent = await Promise.all(earlier.map((name) => findUnsentInFile(platform, name)))
      return earlierLibraryTrouble(new Set(unsent.flatMap((one) => [...(one?.approval ?? [])])))
    }

    const isOlder = (name: string) => isLibraryOf(userId)(name) && name !== databaseFileName(userId)
    if (files.some(isOlder) && !signal.aborted) publish({ kind: 'opening', isUpdating: true })
    const unsentByOthers = await removeOtherLibraries({
      platform,
      files,
      userId,
      approval: discard,
      onError,
    })
    if (unsentByOthers) return otherAccountTrouble(unsentByOthers)
    // Queued until the library is open, because browsers are slow to list a folder while the page is being drawn.
    void inTurn(removeLeftovers)
    currentClient = await openClient({
      userId,
      platform,
      files: fileStorage.of(accountSlug(userId)),
      api,
      isSignedIn: () => person === owner,
      network,
      takeOver,
      dropUnknownFields,
      onError,
    })
    const { storageProblem } = currentClient.status.getSnapshot()
    if (storageProblem) return storageTrouble(storageProblem)
    const signedIn = await currentClient.signIn({ discard })
    if (signedIn.result === 'signed_in') return older.migrateInto(currentClient, owner)
    return otherAccountTrouble(signedIn)
  }

  /** The library files of earlier accounts with the same address. */
  function earlierLibraries(userId: AccountId, files: readonly string[]): string[] {
    const accounts = copies.findEarlier(userId, ports.emailAddress())
    return files.filter((name) => accounts.some((account) => isLibraryOf(account)(name)))
  }

  async function bringEarlierLibraries(): Promise<void> {
    const userId = person && copies.forPerson(person)
    if (!userId) return
    for (const from of copies.findEarlier(userId, ports.emailAddress())) {
      await bringLibrary(ports, { from, to: userId })
    }
  }

  function watchForTrouble(client: LibraryClient): void {
    const openedAt = performance.now()
    function check(): void {
      if (state.kind !== 'open' || state.client !== client) return
      // While this phone is deleting the account, the server rejects the sign-in, which is expected.
      if (onOwnDeletion) return
      const { storageProblem, trouble } = client.status.getSnapshot()
      const isJustOpened = performance.now() - openedAt < JUST_OPENED_MS
      if (storageProblem) publishTrouble(storageTrouble(storageProblem))
      // Only interrupts the person right after opening. Later, the sync status shows this.
      else if (trouble?.kind === 'refused' && isJustOpened) publishTrouble(SIGN_IN_TROUBLE.refused)
    }
    stopWatching()
    stopWatching = client.status.subscribe(check)
    check()
  }

  /** Files that can't be deleted now are deleted the next time a library is opened. */
  const removeLeftovers = () =>
    removeLeftoverFiles(fileStorage, platform).catch((error) => onError('removing files', error))

  async function closeCurrent(how: 'kept' | 'cleared'): Promise<void> {
    const closing = currentClient
    if (!closing) return
    currentClient = null
    stopWatching()
    await closing.close().catch((error) => onError('closing the library', error))
    for (const runStep of ports.closingSteps) {
      try {
        await runStep(how)
      } catch (error) {
        onError('forgetting what was in memory', error)
      }
    }
  }

  async function signOutNow(failed = SIGN_OUT_FAILED): Promise<void> {
    publish({ kind: 'signing_out' })
    const timeoutError = () => new Error('Signing out took too long.')
    try {
      await withTimeLimit({ ms: SIGN_OUT_TIMEOUT_MS, timeoutError }, ports.signOut)
    } catch (error) {
      onError('signing out', error)
      if (state.kind === 'signing_out') publishTrouble(failed)
    }
  }

  async function clear(owner: PersonId, discard?: UnsentApproval | 'everything'): Promise<void> {
    const userId = copies.forPerson(owner)
    if (currentClient) await emptyLibrary(currentClient, discard)
    isCleared = true
    await closeCurrent('cleared')
    await older.remove(owner)
    if (userId !== null) await deleteFilesOf(userId, platform)
    await removeLeftovers()
    copies.forget(owner)
  }

  /** The app closed before everything was sent, so libraries with unsent changes stay until their owner returns. */
  async function finishClearing(): Promise<void> {
    const files = await platform.listDatabaseFiles()
    await removeOtherLibraries({ platform, files, userId: null, onError })
    await removeLeftovers()
    unfinishedClearing.end()
  }

  /** Downloads a damaged library again. What can still be read in the old file is recovered when the new one opens. */
  async function startOver(signal: AbortSignal): Promise<LibraryTrouble | null> {
    await closeCurrent('kept')
    const userId = person && copies.forPerson(person)
    if (userId) {
      const fileName = databaseFileName(userId)
      await platform.renameDatabaseFile(fileName, earlierFileName(fileName))
    }
    return open(signal)
  }

  /** Deletes unsent changes too, because nobody can send them for a deleted account. */
  async function finishDeletion(): Promise<void> {
    if (!person) return
    publish({ kind: 'signing_out' })
    try {
      await clear(person, 'everything')
      await signOutNow(DELETED_BUT_SIGNED_IN)
    } catch (error) {
      onError('removing a deleted account’s library', error)
      publishTrouble(NOT_REMOVED)
    }
  }

  return {
    getState: () => state,

    subscribe: listeners.subscribe,

    /**
     * Must be called with the signed-in person, or null, before any request carries their token. Otherwise the
     * previous person's changes could be sent to the new person's account.
     */
    async start(next: PersonId | null): Promise<void> {
      if (next === person && state.kind !== 'signing_out') return
      person = next
      await begin(open)
    },

    async take(choice: RecoveryChoice): Promise<void> {
      switch (choice) {
        case 'try_again':
        case 'stay_signed_in':
          return begin(open)
        case 'download_again':
          return begin(startOver)
        case 'use_here':
          return begin(async (signal) => {
            await ports.finishSignOut()
            return open(signal, { takeOver: true })
          })
        case 'bring_along':
          return begin(async (signal) => {
            await bringEarlierLibraries()
            return open(signal)
          })
        case 'delete_others': {
          const discard = state.kind === 'trouble' ? state.trouble.discard : undefined
          return begin((signal) => open(signal, { discard }))
        }
        case 'leave_others':
          return begin(async (signal) => {
            await currentClient?.write(setOlderLibraryAside)
            return open(signal)
          })
        case 'remove_again':
          return inTurn(finishDeletion)
        case 'sign_out':
          return signOutNow()
      }
    },

    /** Fails if the latest text can't be saved on this phone, because closing the library would lose it. */
    async signOutKeepingCopy(): Promise<void> {
      await currentClient?.saveTyping()
      latestRequest.abort()
      publish({ kind: 'signing_out' })
      await inTurn(() => closeCurrent('kept'))
    },

    /** Refuses if there are more unsent changes than `discard` allows, unless the account was deleted. */
    async clearEverything(
      client: LibraryClient,
      { discard, accountDeleted = false }: { discard?: UnsentApproval; accountDeleted?: boolean },
    ): Promise<void> {
      // On a full phone, text that can't be saved isn't counted as unsent, so the person hasn't agreed to lose it.
      if (!accountDeleted) await client.saveTyping()
      const before = state
      if (before.kind !== 'open' || before.client !== client) {
        throw new Error('Another account is open on this phone now. Nothing was removed.')
      }
      latestRequest.abort()
      publish({ kind: 'signing_out' })
      await inTurn(async () => {
        try {
          await clear(before.person, accountDeleted ? 'everything' : discard)
        } catch (error) {
          if (accountDeleted) publishTrouble(NOT_REMOVED)
          else if (error instanceof ClearRefusedError) publish(before)
          throw error
        }
      })
    },

    /** Ignores an error of `sendRequest` if another request has reported the deletion. */
    async deleteAccount(sendRequest: () => Promise<unknown>): Promise<void> {
      let isGone = false
      onOwnDeletion = () => {
        isGone = true
      }
      try {
        await sendRequest()
      } catch (error) {
        if (!isGone) throw error
      } finally {
        onOwnDeletion = null
      }
    },

    tellAccountDeleted(): void {
      onOwnDeletion?.()
      if (onOwnDeletion || state.kind === 'signing_out' || state.kind === 'closed') return
      latestRequest.abort()
      publishTrouble(DELETED_ELSEWHERE)
    },

    async signOutDidNotHappen(): Promise<void> {
      if (state.kind === 'signing_out') await begin(open)
    },

    isSignedIn: () => Boolean(person),

    /** How many changes in the older library would be lost if the phone were cleared. */
    countOlderWork: async (client: LibraryClient) => (person ? older.count(client, person) : 0),
  }
}

/** Also matches files of earlier versions of the app. Otherwise the app couldn't start offline after an update. */
function isLibraryOf(userId: AccountId): (fileName: string) => boolean {
  const account = accountSlug(userId)
  return (fileName) => parseDatabaseFileName(fileName)?.account === account
}
