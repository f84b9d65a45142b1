import { openFendle } from '@fendles/app/base/frame/navigation/openFendle'
import { useRead } from '@fendles/app/base/library/useRead'
import {
  type SharedFendle,
  sharedFendlesOf,
  sharedFendlesRead,
} from '@fendles/client/reads/sharing/sharedFendles'
import { viewOfSearch } from '@fendles/core/fendles/fendleRows'
import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import { ownersFendleWording } from '@fendles/core/sharing/sharingWording'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { BrowserLevel } from '../browserLevel'

/** Other people's fendles whose names match the search. They are only shown at the top level of the person's tree. */
export function useSharedMatches({ parentId, query }: BrowserLevel): SharedFendle[] {
  const isWanted = parentId === null && query.trim() !== ''
  const { data } = useRead(isWanted ? sharedFendlesRead() : null)
  // `isSettled` only affects the download progress, which isn't shown here.
  const fendles = sharedFendlesOf(data, { isSettled: true })
  const search = viewOfSearch(buildFendleTree(fendles), query)
  return fendles.filter(({ id }) => search?.isFound(id))
}

export function SharedMatches({ fendles }: { fendles: readonly SharedFendle[] }) {
  const { secondary } = useTheme().color
  return (
    <View>
      {fendles.map(({ id, name, ownerName }) => (
        <PlainPressable
          key={id}
          target="row"
          role="link"
          onPress={() => openFendle(id)}
          testID={`shared-match-${id}`}
          style={styles.row}
        >
          <AppText type="headline">{name}</AppText>
          <AppText type="footnote" color={secondary}>
            {ownersFendleWording(ownerName)}
          </AppText>
        </PlainPressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: layout.rowMin,
    justifyContent: 'center',
    gap: space.s1,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s2,
  },
})
