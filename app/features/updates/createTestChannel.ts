import type { PhoneFacts } from '../../base/platform/device-storage/createPhoneFacts'
import type { UpdatesPort } from '../../base/platform/updates/updatesPort'
import type { Restarter } from './createRestarter'
import { parsePrChannelNumber, prChannel, type RunningInfo } from './testBuild'

export type SwitchResult = { ok: true } | { ok: false; reason: 'offline' | 'failed' }

export type TestChannel = ReturnType<typeof createTestChannel>

type Options = {
  updates: UpdatesPort
  restarter: Restarter
  facts: PhoneFacts
  /** Sends all unsent changes before switching, because the other version of the app may not be able to read them. */
  sendChanges(): Promise<unknown>
}

/** Switches between the released app and test builds. */
export function createTestChannel({ updates, restarter, facts, sendChanges }: Options) {
  async function switchTo(channel: string | null): Promise<SwitchResult> {
    // This usually only fails without a network. The download then fails too, and nothing is switched.
    await sendChanges().catch(() => {})
    updates.follow(channel)
    const result = await download()
    // If the download failed, the app stays with the version that is running.
    if (result.ok) restarter.request()
    else updates.follow(updates.channel)
    return result
  }

  async function download(): Promise<SwitchResult> {
    try {
      if (!(await updates.check())) return { ok: false, reason: 'failed' }
      await updates.download()
      return { ok: true }
    } catch {
      return { ok: false, reason: 'offline' }
    }
  }

  return {
    running(): RunningInfo {
      const number = parsePrChannelNumber(updates.channel)
      if (number === null) return { kind: 'main' }
      const label = parseLabel(facts.get('pref_testing_pr_label'))
      return { kind: 'pr', number, title: label?.number === number ? label.title : null }
    },

    async switchToPullRequest(build: { number: number; title: string }): Promise<SwitchResult> {
      const label = JSON.stringify({ number: build.number, title: build.title })
      facts.set('pref_testing_pr_label', label)
      const result = await switchTo(prChannel(build.number))
      if (!result.ok) facts.remove('pref_testing_pr_label')
      return result
    },

    async backToMain(): Promise<SwitchResult> {
      const result = await switchTo(null)
      if (result.ok) facts.remove('pref_testing_pr_label')
      return result
    },
  }
}

function parseLabel(text: string | null): { number: number; title: string } | null {
  try {
    const { number, title } = JSON.parse(text ?? '')
    return typeof number === 'number' && typeof title === 'string' ? { number, title } : null
  } catch {
    return null
  }
}
