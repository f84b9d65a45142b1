import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { WebView } from 'react-native-webview'
import type { PdfPageProps } from './PdfPage'
import { VIEWER_BAR_HEIGHT } from './viewerBarHeight'

/** On iPhones, a web view can display PDFs. */
export function PdfPage({ address }: PdfPageProps) {
  const { top } = useSafeAreaInsets()
  return (
    <WebView
      source={{ uri: address }}
      originWhitelist={['file://*']}
      allowingReadAccessToURL={address}
      style={[styles.page, { marginTop: top + VIEWER_BAR_HEIGHT }]}
    />
  )
}

const styles = StyleSheet.create({ page: { flex: 1, backgroundColor: 'transparent' } })
