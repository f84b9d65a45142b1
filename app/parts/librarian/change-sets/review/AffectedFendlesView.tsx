import { useRead } from '@fendles/app/base/library/useRead'
import { noteTitlesRead, titlesById } from '@fendles/client/reads/notes/noteTitles'
import { idFrom } from '@fendles/core/ids/recordId'
import type { AffectedFendle, AffectedNote } from '@fendles/core/librarian/affectedFendles'
import { numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

const MAX_FENDLES_SHOWN = 4

/** Shows what a change set does to the first few fendles. */
export function AffectedFendlesView({ fendles }: { fendles: readonly AffectedFendle[] }) {
  const shown = fendles.slice(0, MAX_FENDLES_SHOWN)
  const notes = shown.flatMap(({ arriving, leaving }) => [...arriving, ...leaving])
  const { data: titles } = useRead(noteTitlesRead(notes.map(({ id }) => idFrom(id))), titlesById)
  // If notes are only added to fendles, the list of changes above already shows that.
  if (fendles.every(({ status }) => status === 'gains')) return null
  const more = fendles.length - MAX_FENDLES_SHOWN
  return (
    <View testID="fendle-branches" style={styles.section}>
      {shown.map((fendle) => (
        <AffectedFendleBlock key={fendle.key} fendle={fendle} titles={titles} />
      ))}
      {more > 0 && (
        <Line
          text={
            more === 1 ? '1 more fendle changes.' : `${numberWording(more)} more fendles change.`
          }
        />
      )}
    </View>
  )
}

type BlockProps = { fendle: AffectedFendle; titles: ReadonlyMap<string, string> }

function AffectedFendleBlock({ fendle, titles }: BlockProps) {
  const { fendleName, parentName, status, statusLine, staying, remark } = fendle
  const isPlaced = status === 'new' || status === 'moves'
  return (
    <View>
      <AppText type="name" numberOfLines={2}>
        {fendleName}
      </AppText>
      {isPlaced && parentName && <Line text={`under ${parentName}`} />}
      {statusLine && <Line text={statusLine} />}
      <Notes sign="+" notes={fendle.arriving} total={fendle.arrivingTotal} titles={titles} />
      <Notes sign="−" notes={fendle.leaving} total={fendle.leavingTotal} titles={titles} />
      {staying !== null && (
        <Line text={staying === 1 ? '1 stays.' : `${numberWording(staying)} stay.`} />
      )}
      {remark && <Line text={remark} />}
    </View>
  )
}

type NotesProps = Pick<BlockProps, 'titles'> & {
  sign: '+' | '−'
  notes: readonly AffectedNote[]
  total: number
}

function Notes({ sign, notes, total, titles }: NotesProps) {
  const more = total - notes.length
  return (
    <>
      {notes.map(({ id, title }) => (
        <Line key={id} text={`${sign} ${title ?? titles.get(id) ?? '…'}`} />
      ))}
      {more > 0 && <Line text={`${sign} ${numberWording(more)} more.`} />}
    </>
  )
}

function Line({ text }: { text: string }) {
  const { secondary } = useTheme().color
  return (
    <AppText type="footnote" color={secondary} numberOfLines={2}>
      {text}
    </AppText>
  )
}

const styles = StyleSheet.create({
  section: {
    marginHorizontal: layout.gutter,
    paddingVertical: space.s4,
    gap: space.s3,
  },
})
