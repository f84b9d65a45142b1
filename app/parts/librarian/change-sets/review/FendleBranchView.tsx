import { useRead } from '@fendles/app/base/library/useRead'
import { noteTitlesRead, titlesById } from '@fendles/client/reads/noteTitles'
import { idFrom } from '@fendles/core/ids/recordId'
import type { BranchNote, FendleBranch } from '@fendles/core/librarian/fendleBranches'
import { numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

const BRANCH_BLOCKS_SHOWN = 4

/** Shows what a change set does to the first few fendles. */
export function FendleBranchView({ branches }: { branches: readonly FendleBranch[] }) {
  const shown = branches.slice(0, BRANCH_BLOCKS_SHOWN)
  const notes = shown.flatMap(({ arriving, leaving }) => [...arriving, ...leaving])
  const { data: titles } = useRead(noteTitlesRead(notes.map(({ id }) => idFrom(id))), titlesById)
  // If notes are only added to fendles, the list of changes above already shows that.
  if (branches.every(({ status }) => status === 'gains')) return null
  const more = branches.length - BRANCH_BLOCKS_SHOWN
  return (
    <View testID="fendle-branches" style={styles.section}>
      {shown.map((branch) => (
        <FendleBranchBlock key={branch.key} branch={branch} titles={titles} />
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

type BlockProps = { branch: FendleBranch; titles: ReadonlyMap<string, string> }

function FendleBranchBlock({ branch, titles }: BlockProps) {
  const { fendleName, parentName, status, statusLine, staying, remark } = branch
  const isPlaced = status === 'new' || status === 'moves'
  return (
    <View>
      <AppText type="name" numberOfLines={2}>
        {fendleName}
      </AppText>
      {isPlaced && parentName && <Line text={`under ${parentName}`} />}
      {statusLine && <Line text={statusLine} />}
      <Notes sign="+" notes={branch.arriving} total={branch.arrivingTotal} titles={titles} />
      <Notes sign="−" notes={branch.leaving} total={branch.leavingTotal} titles={titles} />
      {staying !== null && (
        <Line text={staying === 1 ? '1 stays.' : `${numberWording(staying)} stay.`} />
      )}
      {remark && <Line text={remark} />}
    </View>
  )
}

type NotesProps = Pick<BlockProps, 'titles'> & {
  sign: '+' | '−'
  notes: readonly BranchNote[]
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
