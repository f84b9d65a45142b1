import { useFocusEffect } from 'expo-router'
import { useState } from 'react'
import { useNow } from '../../base/dates/useNow'
import { syncedAgoUpdateTimes } from '../../base/library/lastSynced'
import { leftBehindRows } from '../../base/library/older/leftBehind'
import { useClient, useStatus } from '../../base/library/useClient'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { SyncScreenView } from './SyncScreenView'
import { suppressRefusalMessages } from './showRefusalMessages'
import { syncActions } from './syncActions'
import { useMigrationReport, useToReview } from './syncReads'
import { syncScreenState } from './syncScreenState'

export function SyncScreen() {
  const library = useStatus()
  const { lastSyncedAt } = library
  const now = useNow(lastSyncedAt === null ? [] : syncedAgoUpdateTimes(lastSyncedAt))
  const { refused, refusedNotes, notesToReview, recipes, keptTexts, toReview } = useToReview()
  const leftBehind = leftBehindRows(useMigrationReport())
  const actions = syncActions(useClient())
  const [isRefreshing, setRefreshing] = useState(false)
  useFocusEffect(suppressRefusalMessages)

  async function refresh(): Promise<void> {
    setRefreshing(true)
    await actions.refresh()
    setRefreshing(false)
  }

  return (
    <SettingsPage title="Sync">
      <SyncScreenView
        state={syncScreenState({
          library,
          refused,
          toReview,
          leftBehind: leftBehind.length,
          now,
        })}
        refusedNotes={refusedNotes}
        notesToReview={notesToReview}
        recipes={recipes}
        leftBehind={leftBehind}
        keptTexts={keptTexts.texts}
        onKeep={keptTexts.keep}
        onDiscard={keptTexts.discard}
        isRefreshing={isRefreshing}
        actions={{ ...actions, refresh }}
      />
    </SettingsPage>
  )
}
