import { Ground } from '@fendles/design/Ground'
import { moodForHour } from '@fendles/design/grounds'
import { useAppearance } from '@fendles/design/theme/AppearanceProvider'
import { ThemeProvider } from '@fendles/design/theme/useTheme'
import { Redirect } from 'expo-router'
import { useAuth } from '../../base/account/auth'
import { pendingLink } from '../../base/account/pendingLink'
import { PageStack } from '../../base/frame/PageStack'
import { INSECURE_PAGE } from '../../base/platform/database/insecurePage'
import { FirstOpenIntro } from './FirstOpenIntro'
import { InsecurePage } from './InsecurePage'
import { SignInFlowProvider } from './signInFlow'

/** The sign-in pages replace a plain background with one that suits the time of day. */
export function SignInLayout() {
  const person = useAuth()
  const { ground, hour } = useAppearance()
  if (person !== null) return <Redirect href={pendingLink.read() ?? '/'} />
  return (
    <ThemeProvider groundTarget={ground === 'plain' ? moodForHour(hour) : ground}>
      <Ground />
      {INSECURE_PAGE ? (
        <InsecurePage problem={INSECURE_PAGE} />
      ) : (
        <>
          <SignInFlowProvider>
            <PageStack />
          </SignInFlowProvider>
          <FirstOpenIntro />
        </>
      )}
    </ThemeProvider>
  )
}
