import { SUPPORT_EMAIL } from '@fendles/app/base/config/buildConfig'
import { FrameScroll } from '@fendles/app/base/frame/chrome/FrameScroll'
import { buildNumber, platformName } from '@fendles/app/base/platform/updates/appBuild'
import { appVersion } from '@fendles/app/base/platform/updates/appVersion'
import { updates } from '@fendles/app/base/platform/updates/updates'
import { SettingsPage } from '@fendles/app/parts/settings/SettingsPage'
import { AppText, ListGroup, Row } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useState, useSyncExternalStore } from 'react'
import { Linking, StyleSheet, View } from 'react-native'
import { type AppInfo, feedbackDraftUrl, UNAVAILABLE } from './feedbackDraft'
import { runningUpdateLabel } from './runningUpdate'

const INFO: AppInfo = { version: appVersion, build: buildNumber, platform: platformName }

export function AboutScreen() {
  const update = useSyncExternalStore(subscribeUpdates, () => runningUpdateLabel(updates))
  return (
    <SettingsPage title="About Fendles">
      <FrameScroll>
        <ListGroup>
          <Row title="Version" trailing={INFO.version ?? UNAVAILABLE} />
          <Row title="Build" trailing={INFO.build ?? UNAVAILABLE} />
          <Row title="Platform" trailing={INFO.platform} />
          <Row title="Running update" trailing={update} last />
        </ListGroup>
        {SUPPORT_EMAIL !== null && <Feedback address={SUPPORT_EMAIL} />}
      </FrameScroll>
    </SettingsPage>
  )
}

function subscribeUpdates(changed: () => void): () => void {
  return updates?.subscribe(changed) ?? (() => {})
}

function Feedback({ address }: { address: string }) {
  const { accent, danger, secondary } = useTheme().color
  const [state, setState] = useState<'rest' | 'opening' | 'failed'>('rest')
  const isOpening = state === 'opening'

  async function open(): Promise<void> {
    setState('opening')
    try {
      await Linking.openURL(feedbackDraftUrl(address, INFO))
      setState('rest')
    } catch {
      setState('failed')
    }
  }

  return (
    <View style={styles.feedback}>
      <ListGroup>
        <Row
          title={isOpening ? 'Opening mail…' : 'Send feedback'}
          titleColor={isOpening ? secondary : accent}
          last
          disabled={isOpening}
          onPress={open}
        />
      </ListGroup>
      <AppText type="footnote" color={secondary}>
        Opens an email draft with the version and platform. You choose what to write and send.
      </AppText>
      {state === 'failed' && (
        <AppText type="footnote" color={danger} role="alert">
          Mail could not open. Write to the address below.
        </AppText>
      )}
      <AppText type="callout" selectable>
        {address}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({ feedback: { gap: space.s3 } })
