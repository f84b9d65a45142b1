import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useRead } from '@fendles/app/base/library/useRead'
import { NewFendleSheet } from '@fendles/app/parts/fendles/editor/NewFendleSheet'
import { noteMeta } from '@fendles/app/parts/notes/list/noteMeta'
import { UnfiledDoor } from '@fendles/app/parts/notes/list/UnfiledDoor'
import { NoteRow } from '@fendles/app/parts/notes/NoteRow'
import { SharedWithMeList } from '@fendles/app/parts/sharing/SharedWithMeList'
import { useSharedWithMe } from '@fendles/app/parts/sharing/useSharedWithMe'
import { firstNoteRowsRead } from '@fendles/client/reads/notes/noteLists'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { AppText, Button } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useRecentNotes } from '../useRecentNotes'
import { FendleGrid } from './FendleGrid'
import type { HomeViewProps } from './homeViews'
import { TilesHead } from './TilesHead'
import { useHomeFendles } from './useHomeFendles'
import { useHomeSort } from './useHomeSort'

export function HomeFendles(props: HomeViewProps) {
  // The sheet stays here, because the button disappears if another device's first fendle arrives.
  const [isMaking, setMaking] = useState(false)
  return (
    <>
      <Fendles {...props} onNew={() => setMaking(true)} />
      <NewFendleSheet
        parent={isMaking ? { parentId: null } : null}
        onClose={() => setMaking(false)}
      />
    </>
  )
}

function Fendles({ now, onChooseView, onNew }: HomeViewProps & { onNew(): void }) {
  const { data: fendles, isFetched, isError, refetch } = useHomeFendles(now)
  const { sort, setSort } = useHomeSort('fendles')
  const { data: notes } = useRecentNotes()
  const shared = useSharedWithMe()
  if (sort === null) return null
  const head = (
    <TilesHead
      view="fendles"
      onChooseView={onChooseView}
      sort={fendles && fendles.length > 1 ? sort : null}
      onChooseSort={setSort}
    />
  )
  // If the person has no recent notes, `RecentNotes` already shows what others share.
  const others = notes.length > 0 && (
    <SharedWithMeList title="Shared with you" fendles={shared.fendles} notes={[]} />
  )
  const newFendle = <Button kind="secondary" label="New fendle" onPress={onNew} />
  const areEmpty = fendles?.every(({ itemCount }) => itemCount === 0)
  const hasOwn = fendles?.some(({ name }) => !isInboxFendle({ name, parentId: null }))
  if (fendles && fendles.length > 0)
    return (
      <>
        {head}
        {areEmpty && <UnfiledNotes now={now} />}
        <FendleGrid fendles={fendles} sort={sort} />
        {!hasOwn && newFendle}
        {!areEmpty && <UnfiledDoor />}
        {others}
      </>
    )
  if (isError) return <CouldNotRead glyph={FendlesIcon} object="your fendles" onRetry={refetch} />
  // Without notes, there is nothing to put on a first fendle yet.
  if (!fendles || !isFetched || notes.length === 0) return null
  return (
    <>
      {head}
      <UnfiledNotes now={now} />
      {newFendle}
      {others}
    </>
  )
}

const MAX_NOTES = 6

/** Only shown while no fendle contains anything. */
function UnfiledNotes({ now }: { now: Date }) {
  const { tertiary } = useTheme().color
  const zone = useActiveTimezone()
  const { data: notes } = useRead(firstNoteRowsRead({ kind: 'unfiled' }, MAX_NOTES))
  if (notes.length === 0) return null
  return (
    <>
      <AppText color={tertiary} style={textStyles.countEyebrow}>
        NOT ON A FENDLE YET
      </AppText>
      <Card padding={0} testID="loose-notes">
        <View style={styles.cut}>
          <View style={styles.rows}>
            {notes.map((note) => (
              <NoteRow
                key={note.id}
                id={note.id}
                note={note}
                meta={noteMeta(note, 'added', { now, zone })}
                covers={note.covers}
              />
            ))}
          </View>
        </View>
      </Card>
    </>
  )
}

const styles = StyleSheet.create({
  // Hides the separator below the last row.
  cut: { overflow: 'hidden', borderRadius: radius.lg },
  rows: { marginBottom: -1 },
})
