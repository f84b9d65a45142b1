import { aiOff } from '@fendles/core/wording/aiOff'
import { ListGroup, Row } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useState } from 'react'
import { View } from 'react-native'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { openPage } from '../../base/frame/navigation/openPage'
import { useAiConsent } from '../../base/person/aiConsent'
import { openAiSettings } from '../../base/person/aiOffMessage'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { WhatChangedSheet } from './changes/WhatChangedSheet'
import { LastPass } from './LastPass'
import { NightsRow } from './NightsRow'
import { PassRow } from './runs/PassRow'
import { RebuildRow } from './runs/RebuildRow'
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
            <PassRow last={false} />
            <RebuildRow last />
          </ListGroup>
        </View>
        <View>
          <SectionLabel label="By itself" allowWrap />
          <ListGroup>
            <NightsRow last={false} />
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
    <Card padding={0}>
      <MessageLine
        kind="failure"
        text={aiOff.needs('The Librarian')}
        action={{ label: 'Settings', onPress: openAiSettings }}
        testID="librarian-ai-off"
      />
    </Card>
  )
}
