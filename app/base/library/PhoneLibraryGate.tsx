import type { PersonId } from '@fendles/core/ids/recordId'
import { SheetsAbove } from '@fendles/design/sheets/SheetsAbove'
import { type ReactNode, useState, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { ScreenErrorBoundary } from '../frame/ScreenErrorBoundary'
import type { LibraryState, PhoneRuntime } from './createPhoneRuntime'
import { LibraryTroubleView } from './LibraryTroubleView'
import type { RecoveryChoice } from './libraryTrouble'
import { FendlesProvider } from './useClient'
import { WorkingView } from './WorkingView'

type Props = {
  runtime: PhoneRuntime
  person: PersonId
  children: ReactNode
}

export function PhoneLibraryGate({ runtime, person, children }: Props) {
  const state = useSyncExternalStore(runtime.subscribe, runtime.getState)
  const [opened, setOpened] = useState<OpenState | null>(null)
  if (state.kind === 'open' && state !== opened) setOpened(state)
  const isOpen = state.kind === 'open' && state.person === person
  const take = (choice: RecoveryChoice) => void runtime.take(choice)
  return (
    <>
      {!isOpen && <Waiting state={state} onTake={take} />}
      {opened?.person === person && (
        // Hidden rather than removed, so that the person returns to the same screen when the library opens again. The
        // key discards all screens when another person signs in.
        <View key={person} style={[styles.screens, !isOpen && styles.hidden]}>
          <FendlesProvider value={opened.client}>
            <ScreenErrorBoundary kind="app" route="library" onSignOut={() => take('sign_out')}>
              {/* Inside `FendlesProvider`, because sheets render here and need the client. */}
              <SheetsAbove>{children}</SheetsAbove>
            </ScreenErrorBoundary>
          </FendlesProvider>
        </View>
      )}
    </>
  )
}

type OpenState = Extract<LibraryState, { kind: 'open' }>

function Waiting({ state, onTake }: { state: LibraryState; onTake(choice: RecoveryChoice): void }) {
  if (state.kind === 'trouble')
    return <LibraryTroubleView trouble={state.trouble} onTake={onTake} />
  return <WorkingView key={state.kind} phrase={phraseOf(state)} />
}

function phraseOf(state: LibraryState): string {
  if (state.kind === 'signing_out') return 'Signing out'
  const isUpdating = state.kind === 'opening' && state.isUpdating
  return isUpdating ? 'Updating your library' : 'Opening your library'
}

const styles = StyleSheet.create({ screens: { flex: 1 }, hidden: { display: 'none' } })
