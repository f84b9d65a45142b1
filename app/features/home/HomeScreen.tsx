import { HeaderCircles } from '@fendles/design/header/HeaderCircles'
import { homeProfile } from '@fendles/design/header/homeProfile'
import { useAuth } from '../../base/account/auth'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { useToday } from '../../base/dates/useToday'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { openAsk } from '../../base/frame/navigation/openAsk'
import { openPage } from '../../base/frame/navigation/openPage'
import { openSearch } from '../../base/frame/navigation/openSearch'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { HomeMastheadTitle } from './HomeMastheadTitle'
import { homeSections } from './homeSections'

export function HomeScreen() {
  const zone = useActiveTimezone()
  const now = useToday(zone)
  const person = useAuth()
  return (
    <ScreenFrame
      testID="home"
      name="Home"
      title={<HomeMastheadTitle now={now} zone={zone} />}
      controls={
        <HeaderCircles
          profile={homeProfile(person && { ...person, email: person.emailAddress })}
          onSearch={() => openSearch()}
          onAsk={() => openAsk()}
          onOpenSettings={() => openPage('/settings')}
        />
      }
    >
      <FrameScroll>
        {Object.entries(homeSections).map(([name, Section]) => (
          <Section key={name} now={now} zone={zone} />
        ))}
      </FrameScroll>
    </ScreenFrame>
  )
}
