import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import { ScreenErrorFallback } from '@fendles/app/base/frame/ScreenErrorFallback'
import { SyncStrip } from '@fendles/app/base/frame/tabs/SyncStrip'
import { ListGroup, Row } from '@fendles/design'
import { StyleSheet, View } from 'react-native'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

export function FramePage({ report }: GalleryPageProps) {
  return (
    <>
      <Section title="Whole screens">
        <ListGroup>
          <Row
            title="Tabs, with the capture button"
            chevron
            onPress={() => openPage('/dev/frame')}
          />
          <Row
            title="A page to go back from"
            chevron
            last
            onPress={() => openPage('/dev/frame-page')}
          />
        </ListGroup>
      </Section>
      <Section title="Sync strip">
        <SyncStrip state={{ kind: 'offline' }} />
        <SyncStrip state={{ kind: 'first-copy', progress: 0.4 }} />
      </Section>
      <Section title="A part of the app that could not be drawn">
        <View style={styles.tab}>
          <ScreenErrorFallback kind="tab" title="Tasks" onRetry={() => report('try again')} />
        </View>
        <View style={styles.tab}>
          <ScreenErrorFallback
            kind="app"
            onRetry={() => report('try again')}
            onSignOut={() => report('sign out')}
          />
        </View>
      </Section>
    </>
  )
}

const styles = StyleSheet.create({ tab: { height: 320 } })
