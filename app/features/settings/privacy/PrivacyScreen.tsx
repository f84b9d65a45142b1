import { FrameScroll } from '@fendles/app/base/frame/chrome/FrameScroll'
import { useMe } from '@fendles/app/base/person/personRecord'
import { SettingsPage } from '@fendles/app/parts/settings/SettingsPage'
import { formatDayKey } from '@fendles/core/dates/dayKeys'
import { spokenDayWording } from '@fendles/core/dates/dayWording'
import { AppText, ListGroup, Row } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { outsideServices } from './outsideServices'
import { PRIVACY_DISCLOSURE_UPDATED, PRIVACY_SECTIONS } from './privacyDisclosure'
import { ThirdPartyAiChoice } from './ThirdPartyAiChoice'

export function PrivacyScreen() {
  const { secondary, tertiary } = useTheme().color
  return (
    <SettingsPage title="How your data is handled">
      <FrameScroll>
        <Card>
          <ThirdPartyAiChoice />
        </Card>
        {PRIVACY_SECTIONS.map(({ heading, paragraphs }) => (
          <View key={heading} style={styles.section}>
            <AppText type="headline" role="heading" aria-level={2}>
              {heading}
            </AppText>
            {paragraphs.map((paragraph) => (
              <AppText key={paragraph} type="callout" color={secondary}>
                {paragraph}
              </AppText>
            ))}
          </View>
        ))}
        <OutsideServices />
        <AppText type="footnote" color={tertiary}>
          {`Last changed ${spokenDayWording(PRIVACY_DISCLOSURE_UPDATED, formatDayKey(new Date()))}`}
        </AppText>
      </FrameScroll>
    </SettingsPage>
  )
}

function OutsideServices() {
  const { secondary } = useTheme().color
  const { data: person } = useMe()
  const services = outsideServices(person?.services ?? [])
  if (person && services.length === 0) return null
  return (
    <View style={styles.section}>
      <AppText type="headline" role="heading" aria-level={2}>
        Outside services
      </AppText>
      {!person && (
        <AppText type="callout" color={secondary}>
          The services that our server uses appear once you’re online.
        </AppText>
      )}
      {services.length > 0 && (
        <ListGroup>
          {services.map(({ host, work }, index) => (
            <Row key={host} title={host} fact={work} last={index === services.length - 1} />
          ))}
        </ListGroup>
      )}
    </View>
  )
}

const styles = StyleSheet.create({ section: { gap: space.s2 } })
