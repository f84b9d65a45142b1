import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { UnavailableTag } from '@fendles/app/parts/things/UnavailableTag'
import { useOpenThingUrl } from '@fendles/app/parts/things/useOpenThingUrl'
import type { SavedThing } from '@fendles/client/reads/savedThings'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { articleModel } from './articleModel'

type Props = { thing: SavedThing; source: NonNullable<ReturnType<typeof articleModel>['source']> }

export function ArticleSource({ thing, source }: Props) {
  const { accent, secondary } = useTheme().color
  const openThingUrl = useOpenThingUrl(thing)
  const { link, title, isGone, keptLine } = source
  return (
    <View style={documentStyles.margins}>
      <PlainPressable
        target="row"
        role="link"
        onPress={() => openThingUrl(link)}
        testID="article-source"
        style={styles.line}
      >
        <AppText type="subhead" color={accent} numberOfLines={1} style={styles.title}>
          {title}
        </AppText>
        {isGone && <UnavailableTag />}
      </PlainPressable>
      {keptLine && (
        <AppText type="footnote" color={secondary}>
          {keptLine}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  line: { minHeight: layout.rowDense, flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  title: { flexShrink: 1 },
})
