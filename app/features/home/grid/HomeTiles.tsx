import { useStringPref } from '@fendles/app/base/preferences/useStringPref'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { HomeSectionProps } from '../HomeSectionProps'
import { ResurfacedNote } from '../resurfaced/ResurfacedNote'
import { useRecentNotesStand } from '../useRecentNotes'
import { HomeFendles } from './HomeFendles'
import { HomeKinds } from './HomeKinds'
import { homeFaceOf } from './homeFaces'

const faces = { fendles: HomeFendles, library: HomeKinds }

/** The library as tiles, and below them an older note that matters again. */
export function HomeTiles({ now, tz }: HomeSectionProps) {
  const { value, isLoading, setValue } = useStringPref('pref_home_face')
  const canStand = useRecentNotesStand()
  if (!canStand || isLoading) return null
  const Face = faces[homeFaceOf(value)]
  return (
    <>
      <View testID="home-fendles" style={styles.tiles}>
        <Face now={now} onChooseFace={setValue} />
      </View>
      <ResurfacedNote now={now} tz={tz} />
    </>
  )
}

const styles = StyleSheet.create({ tiles: { gap: layout.titleGap } })
