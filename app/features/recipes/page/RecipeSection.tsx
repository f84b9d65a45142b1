import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { AppText } from '@fendles/design'
import { space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  title: string
  control?: ReactNode
  children: ReactNode
  testID?: string
}

export function RecipeSection({ title, control, children, testID }: Props) {
  return (
    <View testID={testID} style={[documentStyles.margins, styles.section]}>
      <View style={styles.head}>
        <AppText type={RECIPE_TYPE.sectionTitle} role="heading" aria-level={2} style={styles.title}>
          {title}
        </AppText>
        {control}
      </View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  section: { marginTop: space.s8, gap: space.s3 },
  head: { flexDirection: 'row', alignItems: 'center' },
  title: { flex: 1 },
})
