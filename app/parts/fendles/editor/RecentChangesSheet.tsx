import type { DeletedFendle } from '@fendles/client/reads/fendles/fendleDeletes'
import { daysAgoPhrase } from '@fendles/core/dates/daysAgoPhrase'
import { DAY_MS } from '@fendles/core/dates/zones'
import { AppText, Row, SheetShell } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useState } from 'react'
import { View } from 'react-native'
import { useDeletedFendles } from '../fendleReads'
import { useRestoreFendle } from './useRestoreFendle'

type Props = { visible: boolean; onClose(): void }

/** The fendles recently deleted on this phone, with a button to restore each. */
export function RecentChangesSheet({ visible, onClose }: Props) {
  const { secondary } = useTheme().color
  const { data: deleted, isFetched, isError, refetch } = useDeletedFendles()
  return (
    <AppSheet visible={visible} onClose={onClose}>
      <SheetShell
        variant="editor"
        title="Recent changes"
        headerAction={{ label: 'Done', onPress: onClose }}
        testID="recent-changes"
      >
        {deleted.map((fendle, index) => (
          <DeletedFendleRow key={fendle.id} fendle={fendle} last={index === deleted.length - 1} />
        ))}
        {isError && deleted.length === 0 && (
          <CouldNotRead glyph={FendlesIcon} object="what was deleted" onRetry={refetch} />
        )}
        {isFetched && deleted.length === 0 && (
          <Row title="Nothing to undo." titleColor={secondary} last />
        )}
      </SheetShell>
    </AppSheet>
  )
}

function DeletedFendleRow({ fendle, last }: { fendle: DeletedFendle; last: boolean }) {
  const { tertiary } = useTheme().color
  const restore = useRestoreFendle()
  const [isWorking, setWorking] = useState(false)
  const [now] = useState(Date.now)
  async function bringBack(): Promise<void> {
    setWorking(true)
    await restore(fendle)
    setWorking(false)
  }
  const days = (now - Date.parse(fendle.deletedAt)) / DAY_MS
  return (
    <Row
      title={fendle.name}
      last={last}
      fact={`Deleted ${daysAgoPhrase(days)}`}
      trailingSlot={
        isWorking ? (
          <AppText type="footnote" color={tertiary}>
            Working…
          </AppText>
        ) : (
          // Centres the button in its row.
          <View>
            <TextButton
              label="Restore"
              accessibilityLabel={`Bring back ${fendle.name}`}
              inset={false}
              onPress={() => bringBack()}
            />
          </View>
        )
      }
    />
  )
}
