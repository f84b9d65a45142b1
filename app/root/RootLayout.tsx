import '../base/platform/phoneArrays'
import '../base/platform/phoneCrypto'
import '@fendles/design/keyboard/isUsingKeyboard'
import '@fendles/design/layers/useBack'
import { ACTION } from '@fendles/core/wording/action'
import { Ground } from '@fendles/design/Ground'
import { withoutStrayTaps } from '@fendles/design/layers/strayTaps'
import { ChoiceMenuHost } from '@fendles/design/menus/ChoiceMenuHost'
import { FollowReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { AppearanceProvider } from '@fendles/design/theme/AppearanceProvider'
import { useDesignFonts } from '@fendles/design/type/designFonts'
import { QueryClientProvider } from '@tanstack/react-query'
import { DefaultTheme, ThemeProvider } from 'expo-router'
import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react'
import { StyleSheet } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { KeyboardProvider } from 'react-native-keyboard-controller'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { clientTokenStore } from '../base/account/credential/storedCredential'
import { clipped } from '../base/frame/chrome/clipped'
import { GateView } from '../base/frame/GateView'
import { PageStack } from '../base/frame/PageStack'
import { ToastHost } from '../base/frame/ToastHost'
import { queryClient } from '../base/library/queryClient'
import { appearanceStorage } from '../base/platform/device-storage/appearanceStorage'
import { ScreenTracker } from '../base/reports/ScreenTracker'
import { UpdateLayer } from '../features/updates/UpdateLayer'
import { RetiredBuildGate } from './RetiredBuildGate'
import { startApp } from './startApp'

// Start as early as possible, so that the library opens while the fonts and the first page are still loading.
void startApp()

export function RootLayout() {
  const fontsReady = useDesignFonts()
  return (
    <GestureHandlerRootView {...withoutStrayTaps} style={[styles.root, clipped]}>
      <KeyboardProvider>
        <SafeAreaProvider>
          <QueryClientProvider client={queryClient}>
            <AppearanceProvider storage={appearanceStorage}>
              <FollowReducedMotion />
              <Ground />
              {fontsReady && (
                <ThemeProvider value={clearTheme}>
                  <ChoiceMenuHost>
                    <SignInRoot>
                      <RetiredBuildGate>
                        <PageStack />
                      </RetiredBuildGate>
                    </SignInRoot>
                  </ChoiceMenuHost>
                  <ToastHost />
                  <UpdateLayer />
                  <ScreenTracker />
                </ThemeProvider>
              )}
            </AppearanceProvider>
          </QueryClientProvider>
        </SafeAreaProvider>
      </KeyboardProvider>
    </GestureHandlerRootView>
  )
}

// Transparent, so that the tabs show the `Ground` behind them. Screens that open above a tab draw
// their own `Ground` (in `ScreenFrame`).
const clearTheme = {
  ...DefaultTheme,
  colors: { ...DefaultTheme.colors, background: 'transparent' },
}

/** Renders the app once it is known who is signed in. */
function SignInRoot({ children }: { children: ReactNode }) {
  const [isKnown, setKnown] = useState(false)
  const isBlocked = useSyncExternalStore(
    clientTokenStore.subscribe,
    clientTokenStore.isBlocked,
    clientTokenStore.isBlocked,
  )
  useEffect(() => void startApp().then(() => setKnown(true)), [])
  if (isKnown) return children
  if (!isBlocked) return null
  return (
    <GateView
      headline="Can’t open your sign-in yet"
      line="Your phone didn’t let Fendles read it. You are still signed in."
      actions={[{ label: ACTION.tryAgain, onPress: clientTokenStore.retryNow }]}
    />
  )
}

const styles = StyleSheet.create({ root: { flex: 1 } })
