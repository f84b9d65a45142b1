import { useRead } from '@fendles/app/base/library/useRead'
import { thingNoteCountRead } from '@fendles/client/reads/things/notesOfThing'
import { libraryKinds } from '@fendles/core/things/libraryKinds'
import { count } from '@fendles/core/wording/count'
import { factLine } from '@fendles/core/wording/factLine'
import { AppText, Row, SheetShell } from '@fendles/design'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { ThingMark } from './ThingMark'
import type { ThingAction } from './thingActions'
import type { ThingView } from './thingView'

type Props = {
  view: ThingView | null
  onAction(action: ThingAction, view: ThingView): void
  onClose(): void
}

/** Shows what the library knows about a thing in a note, with actions for it. */
export function ThingSheet({ view, onAction, onClose }: Props) {
  const { danger } = useTheme().color
  const shown = useLastValueWhileClosing(view !== null, view)
  const choose = (action: ThingAction) => () => {
    onClose()
    if (shown) onAction(action, shown)
  }
  return (
    <AppSheet visible={view !== null} onClose={onClose}>
      {shown && (
        <SheetShell label={shown.title} testID="thing-sheet">
          <Preview view={shown} />
          {(shown.page ?? shown.url) !== null && <Row title="Open" onPress={choose('open')} />}
          {shown.range !== null && <Row title="Show in note" onPress={choose('show')} />}
          <Row title="Remove from this note" titleColor={danger} onPress={choose('remove')} last />
        </SheetShell>
      )}
    </AppSheet>
  )
}

function Preview({ view: { thing, title, line } }: { view: ThingView }) {
  const { secondary } = useTheme().color
  const { saved } = thing
  const { data: counts } = useRead(saved && thingNoteCountRead(saved.thingId))
  const notes = counts[0]?.notes ?? 0
  const meta = factLine([
    saved && libraryKinds[saved.kind].wording.label,
    notes > 1 && `In ${count(notes, 'note')}`,
  ])
  return (
    <View style={styles.preview}>
      <ThingMark thing={thing} />
      <View style={styles.text}>
        <AppText type="headline">{title}</AppText>
        {[meta, line.text].map(
          (words) =>
            words && (
              <AppText key={words} type="footnote" color={secondary}>
                {words}
              </AppText>
            ),
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  preview: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s3,
  },
  text: { flex: 1, gap: space.s1 },
})
