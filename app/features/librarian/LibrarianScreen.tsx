import { catchUpDateLabel } from '@fendles/core/librarian/catchUpDateLabel'
import { aiOff } from '@fendles/core/wording/aiOff'
import { AppText, ListGroup, Row } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { MessageCard } from '@fendles/design/messages/MessageCard'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { textStyles } from '@fendles/design/type/typography'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useMoment } from '../../base/dates/useMoment'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { openPage } from '../../base/frame/navigation/openPage'
import { useAiConsent } from '../../base/person/aiConsent'
import { openAiSettings } from '../../base/person/aiOffMessage'
import { useMe } from '../../base/person/personRecord'
import { unknownSetting } from '../../base/person/settingWording'
import { useChangeSetting } from '../../base/person/useChangeSetting'
import { useOnline } from '../../base/platform/useOnline'
import { useLatestRuns } from '../../parts/librarian/runs/useLatestRuns'
import { SettingsToggleRow } from '../../parts/settings/rows/SettingsToggleRow'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { WhatChangedSheet } from './changes/WhatChangedSheet'
import { lastPass, passWording } from './runs/passWork'
import { PassRow, RebuildRow } from './runs/RunRows'
import { Waiting } from './Waiting'

export function LibrarianScreen({ opensChanges }: { opensChanges: boolean }) {
  const isAiOff = useAiConsent() === 'off'
  const [showsChanges, setShowsChanges] = useState(opensChanges)
  return (
    <SettingsPage title="The Librarian">
      <FrameScroll>
        {isAiOff && <AiIsOff />}
        <LastPass onShowChanges={() => setShowsChanges(true)} />
        <Waiting />
        <View>
          <SectionLabel label="Set it to work" allowWrap />
          <ListGroup>
            <PassRow />
            <RebuildRow />
          </ListGroup>
        </View>
        <View>
          <SectionLabel label="By itself" allowWrap />
          <ListGroup>
            <NightsRow />
            <Row
              title="What it may do alone"
              fact="And what it always asks about"
              chevron
              last
              onPress={() => openPage('/settings/librarian/autonomy')}
            />
          </ListGroup>
        </View>
      </FrameScroll>
      <WhatChangedSheet visible={showsChanges} onClose={() => setShowsChanges(false)} />
    </SettingsPage>
  )
}

function AiIsOff() {
  return (
    <MessageCard
      kind="failure"
      text={aiOff.needs('The Librarian')}
      action={{ label: 'Settings', onPress: openAiSettings }}
      testID="librarian-ai-off"
    />
  )
}

const INTRODUCTION =
  'The Librarian files your notes and suggests ways to tidy your library. You can undo everything it does.'

/** What the Librarian did the last time it went through the library. */
function LastPass({ onShowChanges }: { onShowChanges(): void }) {
  const { accent, secondary } = useTheme().color
  const { now, zone } = useMoment()
  const pass = lastPass(useLatestRuns().data ?? [])
  return (
    <Card extra={styles.card} testID="last-pass">
      {pass?.finishedAt && (
        <AppText color={secondary} style={styles.day}>
          {catchUpDateLabel(pass.finishedAt, now, zone)}
        </AppText>
      )}
      <AppText type="callout">{pass ? passWording(pass) : INTRODUCTION}</AppText>
      <PlainPressable target="chip" onPress={onShowChanges} style={styles.changes}>
        <AppText type="subhead" color={accent}>
          What changed
        </AppText>
        <CaretRightIcon color={accent} size={icon.mark} />
      </PlainPressable>
    </Card>
  )
}

function NightsRow() {
  const { data: person, isLoading } = useMe()
  const isAiOff = useAiConsent() === 'off'
  const isOnline = useOnline()
  const change = useChangeSetting()
  return (
    <SettingsToggleRow
      title="Work at night"
      detail={isAiOff ? aiOff.line : 'New notes are filed either way'}
      statusNote={person ? undefined : unknownSetting(isLoading)}
      value={!isAiOff && (person?.librarianEnabled ?? false)}
      disabled={isAiOff || !isOnline}
      onValueChange={(librarianEnabled) => change({ librarianEnabled })}
      last={false}
    />
  )
}

const styles = StyleSheet.create({
  card: { gap: space.s2 },
  day: textStyles.capitalEyebrow,
  changes: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s1,
    marginTop: space.s1,
  },
})
