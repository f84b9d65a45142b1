import { space } from '@fendles/design/tokens'
import type { ComponentProps, ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { SettingsPage } from '../../parts/settings/SettingsPage'

type Props = { back: ComponentProps<typeof SettingsPage>['back']; children: ReactNode }

export function ImportStep({ back, children }: Props) {
  return (
    <SettingsPage title="Import" eyebrow={back === null ? null : undefined} back={back}>
      <FrameScroll style={styles.middle}>{children}</FrameScroll>
    </SettingsPage>
  )
}

const styles = StyleSheet.create({
  middle: { flexGrow: 1, justifyContent: 'center', gap: space.s5 },
})
