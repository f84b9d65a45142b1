import { crashReports } from '@fendles/app/base/reports/crashReports'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

export function MapMissing() {
  const { color } = useTheme()
  return (
    <View style={[styles.missing, { backgroundColor: color.well }]}>
      <AppText type="headline" role="heading">
        Map View Unavailable
      </AppText>
      <AppText type="caption" color={color.secondary} style={styles.text}>
        Native map rendering encountered an issue on this device. Your saved places and notes are
        accessible via the list view.
      </AppText>
    </View>
  )
}

type Props = {
  /** Identifies the map in error reports. */
  surface: string
  fallback?: ReactNode
  children: ReactNode
}

export class MapErrorBoundary extends Component<Props, { hasFailed: boolean }> {
  override state = { hasFailed: false }

  static getDerivedStateFromError() {
    return { hasFailed: true }
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    const { surface } = this.props
    console.warn(`[${surface}] Map engine error caught by boundary:`, error)
    crashReports.capture(error, { surface, componentStack: componentStack ?? null })
  }

  override render(): ReactNode {
    const { fallback = <MapMissing />, children } = this.props
    return this.state.hasFailed ? fallback : children
  }
}

const styles = StyleSheet.create({
  missing: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: space.s6,
    gap: space.s2,
  },
  text: { textAlign: 'center', maxWidth: 320 },
})
