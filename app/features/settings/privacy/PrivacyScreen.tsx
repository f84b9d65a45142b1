import { CRASH_REPORTS_URL, USAGE_EVENTS_URL } from '@fendles/app/base/config/buildConfig'
import { FrameScroll } from '@fendles/app/base/frame/chrome/FrameScroll'
import { useMe } from '@fendles/app/base/person/personRecord'
import { SettingsPage } from '@fendles/app/parts/settings/SettingsPage'
import { formatDayKey } from '@fendles/core/dates/dayKeys'
import { spokenDayWording } from '@fendles/core/dates/dayWording'
import { groupBy } from '@fendles/core/values/groupBy'
import type { OutsideService } from '@fendles/core/wire/person'
import { AppText, ListGroup, Row } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { PRIVACY_DISCLOSURE_UPDATED, PRIVACY_SECTIONS } from './privacyDisclosure'
import { servicesUsedByPhone } from './servicesUsedByPhone'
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

const PURPOSES: Record<string, string> = {
  ai: 'reads notes and answers questions',
  search: 'finds notes by meaning',
  speech: 'turns speech into text',
  places: 'finds places',
  map: 'draws the map',
  notifications: 'gives this phone an address for notifications',
  errors: 'receives reports of errors',
  usage: 'receives reports of how the app is used',
}

function outsideServices(serverServices: readonly OutsideService[]) {
  const all = [...serverServices, ...servicesUsedByPhone, ...reportServices()]
  return [...groupBy(all, ({ host }) => host)].map(([host, services]) => {
    const purposes = new Set(services.map(({ work }) => PURPOSES[work] ?? work))
    return { host, work: [...purposes].join(', ') }
  })
}

function reportServices(): OutsideService[] {
  return [
    ...(CRASH_REPORTS_URL ? [{ work: 'errors', host: new URL(CRASH_REPORTS_URL).host }] : []),
    ...(USAGE_EVENTS_URL ? [{ work: 'usage', host: new URL(USAGE_EVENTS_URL).host }] : []),
  ]
}

const styles = StyleSheet.create({ section: { gap: space.s2 } })
