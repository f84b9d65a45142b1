import { ACTION } from '@fendles/core/wording/action'
import { AppText, Button, EmptyState, ListGroup, Row } from '@fendles/design'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { SyncIcon } from '@fendles/design/glyphs/icons'
import { PageSkeleton } from '@fendles/design/skeleton/PageSkeleton'
import { useBreathing, useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import type { Fact } from './olderNotesView'
import { OLDER_NOTES_WORDING as wording } from './olderNotesWording'
import { useOlderNotes } from './useOlderNotes'

/** Lets the server read the links that it has never read, such as those of imported notes. */
export function OlderNotesScreen() {
  const { secondary } = useTheme().color
  return (
    <SettingsPage title={wording.title}>
      <FrameScroll>
        <AppText type="callout" color={secondary}>
          {wording.what}
        </AppText>
        <LatestRun />
      </FrameScroll>
    </SettingsPage>
  )
}

function LatestRun() {
  const { secondary } = useTheme().color
  const { view, isError, refetch, isAsking, start, answer } = useOlderNotes()
  if (!view) {
    const action = { label: ACTION.tryAgain, onPress: () => void refetch() }
    if (!isError) return <PageSkeleton rows={2} />
    return <EmptyState glyph={SyncIcon} headline={wording.couldNotLoad} action={action} />
  }
  switch (view.kind) {
    case 'sampling':
      return <AtWork line={wording.sampling} />
    case 'running':
      return (
        <>
          <AtWork line={wording.running} />
          <Facts facts={view.facts} />
        </>
      )
    case 'confirm': {
      const reply = (goAhead: boolean) => answer({ id: view.runId, goAhead })
      return (
        <>
          <Facts facts={view.facts} />
          <View style={styles.buttons}>
            <PrimaryButton
              label={isAsking ? wording.asking : wording.goAhead}
              disabled={isAsking}
              busy={isAsking}
              onPress={() => reply(true)}
            />
            {!isAsking && (
              <Button kind="tertiary" label={wording.notNow} onPress={() => reply(false)} />
            )}
          </View>
        </>
      )
    }
    case 'idle':
      return (
        <>
          {view.lastLine !== null && <AppText type="headline">{view.lastLine}</AppText>}
          {view.lastRun && <Facts facts={view.lastRun} />}
          <View style={styles.buttons}>
            <PrimaryButton
              label={isAsking ? wording.asking : view.button}
              disabled={isAsking}
              busy={isAsking}
              onPress={start}
            />
            <AppText type="footnote" color={secondary} style={styles.centred}>
              {wording.onlyFew}
            </AppText>
          </View>
        </>
      )
  }
}

function AtWork({ line }: { line: string }) {
  const breathing = useBreathing(useSkeletonBreath())
  return (
    <Animated.View style={breathing}>
      <AppText type="headline" role="status">
        {line}
      </AppText>
    </Animated.View>
  )
}

function Facts({ facts }: { facts: Fact[] }) {
  const { secondary } = useTheme().color
  return (
    <ListGroup>
      {facts.map(({ key, label, value }, index) => (
        <Row
          key={key}
          title={label}
          trailingSlot={
            <AppText type="footnote" color={secondary}>
              {value}
            </AppText>
          }
          wrapsSlot
          last={index === facts.length - 1}
        />
      ))}
    </ListGroup>
  )
}

const styles = StyleSheet.create({
  buttons: { gap: space.s3 },
  centred: { textAlign: 'center' },
})
