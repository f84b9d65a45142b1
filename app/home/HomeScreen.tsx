import { HeaderCircles } from '@fendles/design/header/HeaderCircles'
import { homeProfile } from '@fendles/design/header/homeProfile'
import { router } from 'expo-router'
import { useAuth } from '../account/auth'
import { useActiveTimezone } from '../dates/useActiveTimezone'
import { useToday } from '../dates/useToday'
import { FrameScroll } from '../frame/chrome/FrameScroll'
import { ScreenFrame } from '../frame/ScreenFrame'
import { openSearch } from '../search/searchChoices'
import { HomeMastheadTitle } from './HomeMastheadTitle'
import { homeSections } from './homeSections'

/** The first place of the app: today, and what is new in the library. */
export function HomeScreen() {
  const tz = useActiveTimezone()
  const now = useToday(tz)
  const person = useAuth()
  return (
    <ScreenFrame
      testID="home"
      title={<HomeMastheadTitle now={now} tz={tz} />}
      controls={
        <HeaderCircles
          profile={homeProfile(person && { ...person, email: person.emailAddress })}
          onSearch={() => openSearch()}
          onOpenSettings={() => router.push('/settings')}
        />
      }
    >
      <FrameScroll>
        {Object.entries(homeSections).map(([name, Section]) => (
          <Section key={name} now={now} tz={tz} />
        ))}
      </FrameScroll>
    </ScreenFrame>
  )
}
