import { FrameScroll } from '@fendles/app/base/frame/chrome/FrameScroll'
import { SettingsRadioRow } from '@fendles/app/parts/settings/rows/SettingsRadioRow'
import { SettingsPage } from '@fendles/app/parts/settings/SettingsPage'
import type { ExportFormat } from '@fendles/core/wire/export'
import { AppText, ListGroup, Row } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { useAnnouncement } from '@fendles/design/messages/useAnnouncement'
import { useBreathing, useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import type { exportScreenState } from './exportScreenState'

type ScreenState = ReturnType<typeof exportScreenState>

type Props = {
  state: ScreenState
  onChoose(format: ExportFormat): void
  onExport(): Promise<void>
  onShareOrRetry(): Promise<void>
}

export function ExportScreenView({ state, onChoose, onExport, onShareOrRetry }: Props) {
  const { secondary } = useTheme().color
  const { formats, primary, formatsLocked, status } = state
  return (
    <SettingsPage title="Export everything">
      <FrameScroll>
        <AppText type="callout" color={secondary}>
          Everything you’ve saved, as one zip you can keep or open elsewhere. Nothing in Fendles is
          changed by exporting.
        </AppText>
        <View>
          <SectionLabel label="Format" allowWrap />
          <View role="radiogroup" aria-label="Format" aria-disabled={formatsLocked}>
            <ListGroup>
              {formats.map(({ format, ...row }, index) => (
                <SettingsRadioRow
                  key={format}
                  {...row}
                  disabled={formatsLocked}
                  last={index === formats.length - 1}
                  onPress={() => onChoose(format)}
                />
              ))}
            </ListGroup>
          </View>
        </View>
        <AppText type="footnote" color={secondary}>
          Includes pictures, files and recordings, but not other people’s notes or anything you
          deleted.
        </AppText>
        <PrimaryButton {...primary} busy={formatsLocked} onPress={onExport} />
        <Status status={status} onShareOrRetry={onShareOrRetry} />
      </FrameScroll>
    </SettingsPage>
  )
}

type StatusProps = Pick<Props, 'onShareOrRetry'> & Pick<ScreenState, 'status'>

function Status({ status, onShareOrRetry }: StatusProps) {
  const { danger } = useTheme().color
  useAnnouncement('title' in status ? status.title : null)
  switch (status.kind) {
    case 'none':
      return null
    case 'working':
      return <AtWork label={status.label} />
    case 'done':
    case 'error': {
      const isDone = status.kind === 'done'
      return (
        <View>
          <SectionLabel label={isDone ? 'Your export' : 'Not exported'} allowWrap />
          <ListGroup>
            <Row
              title={status.title}
              wholeTitle
              titleColor={isDone ? undefined : danger}
              fact={status.detail}
              warning={(isDone && status.warning) || undefined}
              trailingSlot={
                <ActionPill
                  accent
                  label={isDone ? 'Share' : 'Try again'}
                  disabled={!isDone && status.disabled}
                  onPress={onShareOrRetry}
                />
              }
              wrapsSlot
              last
            />
          </ListGroup>
        </View>
      )
    }
  }
}

function AtWork({ label }: { label: string }) {
  const { accent, secondary } = useTheme().color
  const breathing = useBreathing(useSkeletonBreath())
  return (
    <View style={styles.work}>
      <Animated.View style={[styles.dot, { backgroundColor: accent }, breathing]} />
      <AppText type="callout" role="status" color={secondary} style={styles.text}>
        {label}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  work: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: space.s3 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  text: { flexShrink: 1 },
})
