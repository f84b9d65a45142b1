import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { count } from '@fendles/core/wording/count'
import { Row } from '@fendles/design'
import { SignOutIcon } from '@fendles/design/glyphs/icons'
import { showAlert } from '@fendles/design/menus/showAlert'
import { useSyncExternalStore } from 'react'
import { reachServer, signOut } from '../../base/account/auth'
import { endSession } from '../../base/account/endSession'
import { runClearCacheAndSignOut, runSignOut } from '../../base/account/signOut'
import { phoneClientIfOpen } from '../../base/library/phoneClient'
import { getPhoneRuntime } from '../../base/library/phoneRuntime'
import { type FlushOutcome, phoneSessionDeps } from '../../base/library/phoneSessionDeps'
import { refreshClient } from '../../base/library/refreshClient'
import { alarms } from '../../base/platform/notifications/alarms'
import { SettingsGlyph } from '../../parts/settings/rows/SettingsGlyph'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { discardMessage } from './accountWording'

/** Null while nobody is signing out. Not in the component, because people may leave Settings in the meantime. */
const progress = createObservableValue<string | null>(null)

export function SignOutRow({ last }: SettingsRowProps) {
  const running = useSyncExternalStore(progress.subscribe, progress.get)
  return (
    <Row
      lead={<SettingsGlyph glyph={SignOutIcon} pigment="copper" />}
      title="Sign out"
      trailing={running ?? undefined}
      last={last}
      onPress={running === null ? askHowToSignOut : undefined}
    />
  )
}

async function askHowToSignOut(): Promise<void> {
  const timers = await alarms.planned()
  const kept = 'Your notes stay cached on this device so unsent changes are not lost.'
  showAlert({
    title: 'Sign out?',
    message: timers.length > 0 ? `${kept} Running timers stop.` : kept,
    buttons: [
      { text: 'Sign out', onPress: () => keepLibrary() },
      {
        text: 'Clear cache and sign out',
        style: 'destructive',
        onPress: () => clearLibrary(),
      },
      { text: 'Cancel', style: 'cancel' },
    ],
  })
}

const keepLibrary = () => end('sign_out', () => runSignOut(steps()))

const clearLibrary = () =>
  end('clear', async () => {
    const client = phoneClientIfOpen()
    // If the server was restored from a backup, this device only learns what was lost when it reconnects.
    if (client) await refreshClient(client)
    const { countEverythingUnsent, ...others } = steps()
    return runClearCacheAndSignOut({
      ...others,
      // Clearing also deletes drafts and other work that isn't sent automatically.
      countPendingOps: countEverythingUnsent,
      confirmDiscard,
    })
  })

async function end(ending: 'sign_out' | 'clear', run: () => Promise<unknown>): Promise<void> {
  progress.set(SIGNING_OUT)
  await endSession(ending, run)
  progress.set(null)
}

const steps = () => ({
  ...phoneSessionDeps(getPhoneRuntime()),
  reachServer,
  signOut,
  onFlushStart: (waiting: number) => progress.set(`Sending ${count(waiting, 'change')}…`),
  onFlushEnd: () => progress.set(SIGNING_OUT),
})

const SIGNING_OUT = 'Signing out…'

function confirmDiscard(unsent: number, outcome: FlushOutcome | null): Promise<boolean> {
  return new Promise((answer) =>
    showAlert({
      title: 'Sign out and lose unsaved work?',
      message: discardMessage(unsent, outcome),
      buttons: [
        { text: 'Cancel', style: 'cancel', onPress: () => answer(false) },
        { text: 'Discard and sign out', style: 'destructive', onPress: () => answer(true) },
      ],
      onDismiss: () => answer(false),
    }),
  )
}
