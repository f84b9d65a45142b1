import { numberWording } from '@fendles/core/wording/count'
import { AppText, ListGroup, Row } from '@fendles/design'
import { AlertIcon } from '@fendles/design/glyphs/icons'
import { useOutcome } from '@fendles/design/messages/useOutcome'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { SyncScreenState } from './syncScreenState'

type Props = { state: SyncScreenState; isRefreshing: boolean; onRefresh(): void }

export function StatusGroup({ state, isRefreshing, onRefresh }: Props) {
  const { freshness, status, download, waiting } = state
  const { danger, hairlineOnCard } = useTheme().color
  const obstacle = 'title' in status ? status : null
  useOutcome(isRefreshing, obstacle ? obstacle.title : freshness)
  const isAlone = !obstacle && !download && waiting === 0
  return (
    <ListGroup testID="sync-status">
      {freshness !== null && (
        <View style={styles.freshness}>
          <AppText type="subhead" style={styles.line}>
            {freshness}
          </AppText>
          <SyncNow
            isBusy={isRefreshing}
            isOffline={status.kind === 'offline'}
            onPress={onRefresh}
          />
          {!isAlone && <RowSeparator color={hairlineOnCard} left={layout.gutter} right={0} />}
        </View>
      )}
      {obstacle && (
        <Row
          lead={
            obstacle.kind === 'error' ? <AlertIcon color={danger} size={icon.row} /> : undefined
          }
          title={obstacle.title}
          fact={obstacle.line}
          last={!download && waiting === 0}
        />
      )}
      {download && <Download {...download} />}
      {waiting > 0 && <Row title="Waiting to send" trailing={numberWording(waiting)} last />}
    </ListGroup>
  )
}

type SyncNowProps = { isBusy: boolean; isOffline: boolean; onPress(): void }

function SyncNow({ isBusy, isOffline, onPress }: SyncNowProps) {
  const { accent, tertiary } = useTheme().color
  const disabled = isBusy || isOffline
  return (
    <PlainPressable
      target="chip"
      onPress={onPress}
      disabled={disabled}
      aria-busy={isBusy}
      testID="sync-now"
    >
      <AppText type="subhead" color={disabled ? tertiary : accent}>
        {isBusy ? 'Syncing…' : 'Sync now'}
      </AppText>
    </PlainPressable>
  )
}

function Download({ title, line, progress }: NonNullable<SyncScreenState['download']>) {
  const { accent, well } = useTheme().color
  // Stop at 99 percent, because downloaded data still has to be stored.
  const percent = progress === null ? undefined : Math.min(99, Math.floor(progress * 100))
  return (
    <View role="progressbar" aria-label={title} aria-valuenow={percent}>
      <Row
        title={title}
        fact={line}
        trailing={percent === undefined ? undefined : `${percent}%`}
        last
      />
      <View style={[styles.track, { backgroundColor: well }]}>
        <View style={[styles.bar, { backgroundColor: accent, width: `${percent ?? 0}%` }]} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  // With large text, the button moves below the text.
  freshness: {
    minHeight: layout.rowMin,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    columnGap: space.s3,
    rowGap: space.s2,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s3,
  },
  line: { flexGrow: 1 },
  track: {
    height: 4,
    marginHorizontal: layout.gutter,
    marginBottom: space.s4,
    borderRadius: radius.pill,
  },
  bar: { height: 4, borderRadius: radius.pill },
})
