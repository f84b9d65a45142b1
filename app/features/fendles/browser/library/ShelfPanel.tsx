import { useMoment } from '@fendles/app/base/dates/useMoment'
import { openFile } from '@fendles/app/base/frame/navigation/openFile'
import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { useRead } from '@fendles/app/base/library/useRead'
import { openShelf } from '@fendles/app/parts/things/openShelf'
import { type ShelfKind, shelfNouns } from '@fendles/app/parts/things/shelfNouns'
import { thingFacts } from '@fendles/app/parts/things/thingFacts'
import { listedFilesRead } from '@fendles/client/reads/files/listedFiles'
import { recentNotesRead } from '@fendles/client/reads/notes/recentNotes'
import { unpackRowsOnce } from '@fendles/client/reads/packedRead'
import { newestOpenTasksRead } from '@fendles/client/reads/tasks/taskReads'
import { parseThingRow } from '@fendles/client/reads/things/savedThings'
import { recentThingsRead } from '@fendles/client/reads/things/thingsOfKind'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { libraryKinds } from '@fendles/core/things/libraryKinds'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { thingPictureUrl } from '@fendles/core/things/thingPicture'
import { count } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { stationPigment } from '@fendles/design/colour/fendleColour'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import { kindPigments } from '@fendles/design/kinds'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { PanelFrame, PanelLink } from '../levels/PanelFrame'
import { PanelRow } from '../levels/PanelRow'
import { PreviewNoteRows } from '../levels/PreviewNoteRows'
import { PreviewTaskRows } from '../levels/PreviewTaskRows'
import { type PanelPaint, panelPaint } from '../levels/panelPaint'
import type { ShelfRow } from './libraryView'

type Props = { row: ShelfRow; style: StyleProp<ViewStyle> }

export function ShelfPanel({ row: { id, name, count: total }, style }: Props) {
  const theme = useTheme()
  const station = kindPigments[id]
  const paint = panelPaint(theme, station && stationPigment(station))
  const wording = count(total, shelfNouns[id])
  return (
    <PanelFrame
      paint={paint}
      top={
        <PanelLink
          wording={wording}
          label={`Open ${name}, ${wording}`}
          paint={paint}
          onPress={() => openShelf(id)}
        />
      }
      style={style}
      testID={`shelf-preview-${id}`}
    >
      {total > 0 ? (
        <NewestOnShelf kind={id} paint={paint} />
      ) : (
        <AppText type="callout" color={paint.secondary} style={styles.nothing}>
          {`No ${libraryKinds[id].wording.many.toLowerCase()} yet`}
        </AppText>
      )}
    </PanelFrame>
  )
}

const MAX_ROWS = 6

type NewestProps = { paint: PanelPaint }

function NewestOnShelf({ kind, paint }: NewestProps & { kind: ShelfKind }) {
  switch (kind) {
    case 'note':
      return <NewestNotes paint={paint} />
    case 'task':
      return <NewestTasks paint={paint} />
    case 'file':
      return <NewestFiles paint={paint} />
    default:
      return <NewestThings kind={kind} paint={paint} />
  }
}

function NewestNotes({ paint }: NewestProps) {
  const { data: notes } = useRead(recentNotesRead(MAX_ROWS))
  return <PreviewNoteRows notes={notes} paint={paint} />
}

function NewestTasks({ paint }: NewestProps) {
  const { data: tasks } = useRead(newestOpenTasksRead(MAX_ROWS))
  return <PreviewTaskRows tasks={tasks} paint={paint} />
}

function NewestFiles({ paint }: NewestProps) {
  const { data: files } = useRead(
    listedFilesRead({ withNotes: true, limit: MAX_ROWS }),
    unpackRowsOnce,
  )
  return files.map((file) => {
    const title = file.note ? displayTitleOf(file.note) : (file.name ?? '')
    return (
      <PanelRow
        key={file.id}
        glyph={kindGlyphs.file}
        title={title}
        meta={file.name ?? undefined}
        label={[title, file.name].filter(Boolean).join(', ')}
        paint={paint}
        onPress={() => openFile(file)}
      />
    )
  })
}

function NewestThings({ kind, paint }: NewestProps & { kind: ThingKind }) {
  const { data: things } = useRead(recentThingsRead(kind, MAX_ROWS), (rows) =>
    rows.map((row) => parseThingRow(row)),
  )
  const moment = useMoment()
  // If any row has a picture, all leave space for one, so that the titles align.
  const hasCovers = things.some(({ attributes }) => thingPictureUrl(attributes) !== null)
  return things.map((thing) => {
    const { thingId, name } = thing
    const facts = thingFacts(thing, moment) ?? undefined
    return (
      <PanelRow
        key={thingId}
        glyph={kindGlyphs[kind as ShelfKind]}
        cover={hasCovers ? thingPictureUrl(thing.attributes) : undefined}
        title={name}
        meta={facts}
        label={[name, facts].filter(Boolean).join(', ')}
        paint={paint}
        onPress={() => openThing({ thingId, kind })}
        testID={`preview-thing-${thingId}`}
      />
    )
  })
}

const styles = StyleSheet.create({ nothing: { width: '100%', padding: space.s4 } })
