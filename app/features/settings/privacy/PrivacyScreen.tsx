import { formatDayKey } from '@fendles/core/dates/dayKeys'
import { dayKeyWording } from '@fendles/core/dates/dayWording'
import { AppText } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { FrameScroll } from '../../../base/frame/chrome/FrameScroll'
import { SettingsChassis } from '../../../parts/settings/SettingsChassis'
import { PRIVACY_DISCLOSURE_UPDATED, PRIVACY_SECTIONS } from './privacyDisclosure'
import { ThirdPartyAiChoice } from './ThirdPartyAiChoice'

/** Whether AI may work on the notes, and what else becomes of them. */
export function PrivacyScreen() {
  const { secondary, tertiary } = useTheme().color
  return (
    <SettingsChassis title="How your data is handled">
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
        <AppText type="footnote" color={tertiary}>
          {`Last changed ${dayKeyWording(PRIVACY_DISCLOSURE_UPDATED, formatDayKey(new Date()))}`}
        </AppText>
      </FrameScroll>
    </SettingsChassis>
  )
}

const styles = StyleSheet.create({ section: { gap: space.s2 } })
