import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { NoteCovers } from '@fendles/app/parts/notes/NoteCovers'
import { NoteMarkRow } from '@fendles/app/parts/notes/NoteMarkRow'
import { NoteMetaLine } from '@fendles/app/parts/notes/NoteMetaLine'
import { recentCardView, spokenCard } from '@fendles/app/parts/notes/recentCard'
import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'
import { AppText } from '@fendles/design'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import {
  useListSelecting,
  useListSelectionEntry,
} from '@fendles/design/selection/listSelectionContext'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { type NoteMetaContext, pageNoteMeta } from './pageNoteMeta'
import { withoutPicturedKinds } from './withoutPicturedKinds'

type Props = { note: RecentNote; metaContext: NoteMetaContext }

export function NoteBlock({ note, metaContext }: Props) {
  const theme = useTheme()
  const select = useListSelectionEntry()
  const isSelecting = useListSelecting()
  const { secondary } = theme.color
  const card = {
    ...recentCardView(withoutPicturedKinds(note), metaContext.now, metaContext.zone),
    meta: pageNoteMeta(note, metaContext),
  }
  const { title, preview, marks } = card
  return (
    <SurfacePressable
      role="link"
      aria-label={spokenCard(card, null)}
      onPress={() => openNote(note.id)}
      onLongPress={() => select?.(note.id)}
      testID={`note-${note.id}`}
      frame={styles.frame}
      surface={(isPressed) => [styles.block, cardSurface(theme, { isPressed })]}
    >
      <View style={styles.body}>
        <View style={styles.text}>
          <AppText type="headline" numberOfLines={2} style={isSelecting && styles.besideMark}>
            {title}
          </AppText>
          {preview.length > 0 && (
            <AppText type="callout" color={secondary} numberOfLines={3}>
              {preview.map(({ text }) => text).join('\n')}
            </AppText>
          )}
        </View>
        <NoteCovers covers={note.covers} width={COVER_WIDTH} />
      </View>
      <View style={styles.foot}>
        <NoteMetaLine {...card} />
        {marks && <NoteMarkRow row={marks} color={secondary} />}
      </View>
    </SurfacePressable>
  )
}

const COVER_WIDTH = 44

const styles = StyleSheet.create({
  body: { flexDirection: 'row', alignItems: 'flex-start', gap: space.s3 },
  text: { flex: 1, gap: space.s1 },
  frame: { marginBottom: space.s3 },
  block: { gap: space.s1, padding: space.s4, borderRadius: radius.lg },
  besideMark: { paddingRight: space.s3 },
  foot: { flexDirection: 'row', alignItems: 'center', gap: space.s2, marginTop: space.s1 },
})
