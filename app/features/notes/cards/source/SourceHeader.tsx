import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { useRead } from '@fendles/app/base/library/useRead'
import { linkMenu } from '@fendles/app/base/links/linkMenu'
import { openerFor } from '@fendles/app/base/links/linkOpener'
import { openLink } from '@fendles/app/base/links/openLink'
import {
  buildThingOnNote,
  type ThingOnNote,
  type ThingOnNoteRow,
  thingsOnNoteRead,
} from '@fendles/client/reads/things/thingsOnNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { NoteSource, SourceKind } from '@fendles/core/wire/noteSource'
import { AppText } from '@fendles/design'
import {
  ChatIcon,
  FilesKindIcon,
  type Glyph,
  ImageSourceIcon,
  OpenLinkIcon,
  PageSourceIcon,
  RecordingSourceIcon,
  UserIcon,
  VideoSourceIcon,
  WebsitesKindIcon,
} from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { CardRow } from '../kit/CardRow'
import { isOnSourceCard } from '../things/noteThings'
import { sourceChipLabel } from './sourceWording'

type Props = {
  noteId: NoteId
  source: NoteSource
  title: string
  line?: string | null
  isWorking?: boolean
}

export function SourceHeader({ noteId, source, title, line = null, isWorking = false }: Props) {
  const { data: thing } = useRead(thingsOnNoteRead(noteId), thingOfSource)
  const { secondary } = useTheme().color
  const breathing = useWorkingBreath(isWorking)
  const SourceGlyph = source.kind === null ? ChatIcon : GLYPHS[source.kind]
  const chip = sourceChipLabel(source)
  const { url } = source
  // False for files that were shared with the app.
  const canOpenUrl = openerFor(url) !== null
  const openPage = canOpenUrl ? () => void openLink(url) : undefined
  return (
    <CardRow
      label={[title, line, chip].filter((words) => words !== null).join(', ')}
      menu={canOpenUrl ? () => [linkMenu(url)] : undefined}
      onPress={thing ? () => openThing(thing) : openPage}
      trailing={
        thing &&
        openPage && (
          <PlainPressable target="glyph" role="link" aria-label={`Open ${chip}`} onPress={openPage}>
            <OpenMark />
          </PlainPressable>
        )
      }
      testID="source-header"
      last
    >
      <View style={styles.chip}>
        <SourceGlyph color={secondary} size={icon.caret} />
        <AppText type="caption" color={secondary} numberOfLines={1} tabular style={styles.text}>
          {chip}
        </AppText>
        {canOpenUrl && !thing && <OpenMark />}
      </View>
      <Animated.View style={breathing}>
        <AppText type="headline" numberOfLines={2} aria-live={isWorking ? 'polite' : undefined}>
          {title}
        </AppText>
      </Animated.View>
      {line !== null && (
        <AppText type="footnote" color={secondary} numberOfLines={2}>
          {line}
        </AppText>
      )}
    </CardRow>
  )
}

function OpenMark() {
  const { secondary, stone } = useTheme().color
  return (
    <View style={[styles.open, { backgroundColor: stone }]}>
      <OpenLinkIcon color={secondary} size={icon.mark} />
    </View>
  )
}

function thingOfSource(rows: readonly ThingOnNoteRow[]): ThingOnNote | null {
  return rows.map(buildThingOnNote).find(isOnSourceCard) ?? null
}

const GLYPHS: Record<SourceKind, Glyph> = {
  video: VideoSourceIcon,
  audio: RecordingSourceIcon,
  image_post: ImageSourceIcon,
  carousel: ImageSourceIcon,
  thread: ChatIcon,
  article: PageSourceIcon,
  website: WebsitesKindIcon,
  file: FilesKindIcon,
  profile: UserIcon,
}

const styles = StyleSheet.create({
  chip: { flexDirection: 'row', alignItems: 'center', gap: space.s1 },
  text: { flex: 1 },
  open: {
    width: 28,
    height: 28,
    borderRadius: radius.pill,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
