import { openShelf } from '@fendles/app/parts/things/openShelf'
import { shelfNouns } from '@fendles/app/parts/things/shelfNouns'
import { libraryKinds } from '@fendles/core/things/libraryKinds'
import { count } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { stationPigment } from '@fendles/design/colour/fendleColour'
import { kindPigments } from '@fendles/design/kinds'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { PanelFrame, PanelLink } from '../levels/PanelFrame'
import { panelPaint } from '../levels/panelPaint'
import type { ShelfRow } from './libraryView'
import { NewestOnShelf } from './NewestOnShelf'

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

const styles = StyleSheet.create({ nothing: { width: '100%', padding: space.s4 } })
