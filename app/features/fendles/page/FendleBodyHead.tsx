import { type Fendle, useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { pickCount } from '@fendles/app/parts/lists/filterRows'
import type { ListSheet } from '@fendles/app/parts/lists/ListSheets'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { AppText } from '@fendles/design'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { FendleSharingLine } from '../shared/FendleSharingLine'
import { MembersNotesSection } from '../shared/MembersNotesSection'
import { FendleLensLane } from './FendleLensLane'
import { SubFendles } from './SubFendles'
import type { FendlePageState } from './useFendlePage'
import type { FendleView } from './useFendleView'

type Props = {
  fendle: Fendle
  pigment: FendlePigment | null
  view: FendleView
  page: FendlePageState
  onSheet(sheet: ListSheet): void
}

export function FendleBodyHead({ fendle, pigment, view, page, onSheet }: Props) {
  const { data: tree } = useFendleTree()
  const { secondary } = useTheme().color
  const children = tree.childrenOf(fendle.id)
  const { lens, onlyHere, list, items, read } = page
  const description = onlyHere ? '' : collapseWhitespace(fendle.description ?? '')
  // Show the chips and the child fendles together. If the chips came later, they would push the child fendles down.
  const isThere = items.length > 0 || !read.isReading
  const isNarrowed = lens !== 'all' || onlyHere || pickCount(list.view.filters) > 0
  return (
    <View style={styles.head}>
      <FendleSharingLine
        id={fendle.id}
        name={fendle.name}
        hasThings={read.shelves.some(({ kind }) => kind !== 'file')}
      />
      {description !== '' && (
        <AppText type="callout" color={secondary} numberOfLines={2}>
          {description}
        </AppText>
      )}
      {isThere && (
        <FendleLensLane
          page={page}
          pigment={pigment}
          hasFendles={children.length > 0}
          onSheet={onSheet}
        />
      )}
      {isThere && !isNarrowed && children.length > 0 && (
        <SubFendles fendles={children} pigment={pigment} view={view} />
      )}
      {isThere && showsMembers(page) && (
        <MembersNotesSection
          members={read.members}
          view={view}
          isAboveNotes={items[0]?.kind === 'note'}
        />
      )}
    </View>
  )
}

/** Filters don't work on other people's notes, so those are hidden while a filter is set. */
export function showsMembers({ lens, list }: FendlePageState): boolean {
  return (lens === 'all' || lens === 'notes') && pickCount(list.view.filters) === 0
}

const styles = StyleSheet.create({ head: { gap: space.s4, paddingBottom: space.s3 } })
