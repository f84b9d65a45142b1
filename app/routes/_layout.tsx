import { ChoiceMenuHost } from '@fendles/design/menus/ChoiceMenuHost'
import { AppearanceProvider } from '@fendles/design/theme/AppearanceProvider'
import { useDesignFonts } from '@fendles/design/type/designFonts'
import { Stack } from 'expo-router'
import { StyleSheet } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { KeyboardProvider } from 'react-native-keyboard-controller'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { appearanceStorage } from '../preferences/appearanceStorage'

export default function RootLayout() {
  const fontsReady = useDesignFonts()
  if (!fontsReady) return null
  return (
    <GestureHandlerRootView style={styles.root}>
      <KeyboardProvider>
        <SafeAreaProvider>
          <AppearanceProvider storage={appearanceStorage}>
            <ChoiceMenuHost>
              <Stack screenOptions={{ headerShown: false }} />
            </ChoiceMenuHost>
          </AppearanceProvider>
        </SafeAreaProvider>
      </KeyboardProvider>
    </GestureHandlerRootView>
  )
}

const styles = StyleSheet.create({ root: { flex: 1 } })
