import { FrameScroll } from '@fendles/app/base/frame/chrome/FrameScroll'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import { NoteListPage } from '@fendles/app/parts/notes/list/NoteListPage'
import { noteMeta } from '@fendles/app/parts/notes/list/noteMeta'
import { notesTable } from '@fendles/app/parts/notes/list/notesTable'
import { useNoteList } from '@fendles/app/parts/notes/list/useNoteList'
import type { SmartFendleFilters } from '@fendles/core/fendles/smartFendle'
import { AppText, EmptyState, HeaderControl } from '@fendles/design'
import { DeleteIcon, FendlesIcon, SlidersIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { SMART_FENDLES } from './openSmartFendle'
import { SmartFendleSheet } from './SmartFendleSheet'
import { useSmartFendleActions } from './smartFendleActions'
import { type SmartFendle, useIsSmartFendleGone, useSmartFendles } from './smartFendleReads'

export function SmartFendleScreen({ id }: { id: string }) {
  const { data: fendles, isError, refetch } = useSmartFendles()
  const isGone = useIsSmartFendleGone(id)
  const fendle = fendles.find((other) => other.id === id)
  const { filters, name = 'Smart fendle' } = fendle ?? {}
  if (fendle && filters) return <SmartFendleNotes fendle={fendle} filters={filters} />
  return (
    <ScreenFrame
      title={name}
      back={SMART_FENDLES}
      controls={fendle && <SmartFendleControls fendle={fendle} />}
    >
      <FrameScroll>
        {!fendle && isError && (
          <CouldNotRead glyph={FendlesIcon} object="that smart fendle" onRetry={refetch} />
        )}
        {(fendle || isGone) && (
          <AppText type="callout" role="alert">
            {fendle ? UNREADABLE : GONE}
          </AppText>
        )}
      </FrameScroll>
    </ScreenFrame>
  )
}

const UNREADABLE =
  'This smart fendle uses filters this app cannot read. Its saved definition has been kept.'
const GONE = 'This smart fendle is no longer available.'

type SmartFendleNotesProps = { fendle: SmartFendle; filters: SmartFendleFilters }

function SmartFendleNotes({ fendle, filters }: SmartFendleNotesProps) {
  const notes = useNoteList({ kind: 'smart', filters }, matchesTable)
  const { sort } = notes.list.view
  return (
    <NoteListPage
      title={fendle.name}
      back={SMART_FENDLES}
      controls={<SmartFendleControls fendle={fendle} />}
      notes={notes}
      metaOf={(note, context) => noteMeta(note, sort.by, context)}
      nothing={<EmptyState glyph={SlidersIcon} headline="No matching notes" />}
      testID="smart-fendle"
    />
  )
}

const matchesTable = { ...notesTable, name: 'smart-fendle' }

function SmartFendleControls({ fendle }: { fendle: SmartFendle }) {
  const { askToDelete } = useSmartFendleActions()
  const [isEditing, setEditing] = useState(false)
  return (
    <View style={styles.controls}>
      {fendle.filters && (
        <HeaderControl glyph={SlidersIcon} label="Edit filters" onPress={() => setEditing(true)} />
      )}
      <HeaderControl
        glyph={DeleteIcon}
        label="Delete smart fendle"
        onPress={() => askToDelete(fendle, () => leaveScreen(SMART_FENDLES))}
      />
      <SmartFendleSheet visible={isEditing} fendle={fendle} onClose={() => setEditing(false)} />
    </View>
  )
}

const styles = StyleSheet.create({ controls: { flexDirection: 'row', gap: space.s2 } })
