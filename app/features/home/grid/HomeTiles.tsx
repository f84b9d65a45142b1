import type { Moment } from '@fendles/app/base/dates/useMoment'
import { useLibraryFact } from '@fendles/app/base/library/useLibraryFact'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { ResurfacedNote } from '../resurfaced/ResurfacedNote'
import { useAreRecentNotesSettled } from '../useRecentNotes'
import { HomeFendles } from './HomeFendles'
import { HomeKinds } from './HomeKinds'
import { homeViewOf } from './homeViews'

const grids = { fendles: HomeFendles, library: HomeKinds }

export function HomeTiles({ now, zone }: Moment) {
  const { value, isLoading, setValue } = useLibraryFact('pref_home_face')
  const areNotesSettled = useAreRecentNotesSettled()
  if (!areNotesSettled || isLoading) return null
  const Grid = grids[homeViewOf(value)]
  return (
    <>
      <View testID="home-fendles" style={styles.tiles}>
        <Grid now={now} onChooseView={setValue} />
      </View>
      <ResurfacedNote now={now} zone={zone} />
    </>
  )
}

const styles = StyleSheet.create({ tiles: { gap: layout.titleGap } })
