import type { ImportBatch } from '@fendles/core/wire/imports'
import { count } from '@fendles/core/wording/count'
import { AppText, ListGroup, Row } from '@fendles/design'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { TextButton } from '@fendles/design/controls/TextButton'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { openPage } from '../../base/frame/navigation/openPage'
import { openLink } from '../../base/links/openLink'
import { supportsShortcuts } from '../../base/platform/supportsShortcuts'
import { useOnline } from '../../base/platform/useOnline'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { sendPageWording, shortcutUrl } from './importLinks'
import { isUnderWay, useOpenImports } from './importReads'
import {
  INTRO_BODY,
  INTRO_CAVEAT,
  INTRO_PRIMARY_LABEL,
  INTRO_SECONDARY_LABEL,
  progressPhrase,
  RESUME_ROW_TITLE,
  SHORTCUT_STEPS,
  SHORTCUT_UNPUBLISHED_HINT,
  sendPageSteps,
} from './importWording'

export function ImportIntroScreen() {
  const { secondary } = useTheme().color
  const steps = shortcutUrl ? SHORTCUT_STEPS : sendPageSteps(sendPageWording)
  return (
    <SettingsPage title="Import">
      <FrameScroll>
        <OpenImports />
        <AppText type="callout">{INTRO_BODY}</AppText>
        <ListGroup>
          {steps.map((step, index) => (
            <Row
              key={step}
              lead={
                <AppText type="headline" color={secondary}>
                  {index + 1}
                </AppText>
              }
              title={step}
              titleStyle="callout"
              wholeTitle
              last={index === steps.length - 1}
            />
          ))}
        </ListGroup>
        {supportsShortcuts ? <ShortcutOrCode /> : <CodeButton />}
        <AppText type="footnote" color={secondary}>
          {INTRO_CAVEAT}
        </AppText>
      </FrameScroll>
    </SettingsPage>
  )
}

function OpenImports() {
  const batches = useOpenImports()
  if (batches.length === 0) return null
  return (
    <ListGroup>
      {batches.map((batch) => (
        <Row
          key={batch.id}
          title={isUnderWay(batch) ? progressPhrase(batch) : RESUME_ROW_TITLE}
          trailing={isUnderWay(batch) ? undefined : count(batch.counts.staged, 'note')}
          chevron
          last={batch === batches.at(-1)}
          onPress={() => openBatch(batch)}
        />
      ))}
    </ListGroup>
  )
}

function openBatch(batch: ImportBatch): void {
  const page = isUnderWay(batch) ? 'progress' : 'preview'
  openPage({ pathname: `/settings/import/${page}/[batchId]`, params: { batchId: batch.id } })
}

const showCode = () => openPage('/settings/import/code')

function CodeButton() {
  return <PrimaryButton label={INTRO_SECONDARY_LABEL} disabled={!useOnline()} onPress={showCode} />
}

function ShortcutOrCode() {
  const { secondary } = useTheme().color
  const isOnline = useOnline()
  return (
    <View style={styles.ways}>
      <PrimaryButton
        label={INTRO_PRIMARY_LABEL}
        disabled={!isOnline || !shortcutUrl}
        onPress={() => shortcutUrl && openLink(shortcutUrl)}
      />
      {!shortcutUrl && (
        <AppText type="footnote" color={secondary} style={styles.hint}>
          {SHORTCUT_UNPUBLISHED_HINT}
        </AppText>
      )}
      <View style={styles.second}>
        <TextButton label={INTRO_SECONDARY_LABEL} disabled={!isOnline} onPress={showCode} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  ways: { gap: space.s3 },
  hint: { textAlign: 'center' },
  second: { flexDirection: 'row', justifyContent: 'center' },
})
