import { API_URL } from '@fendles/app/base/config/buildConfig'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import type { DrawingKind } from '@fendles/core/recipes/artwork/drawing'
import type { EquipmentArtId, IngredientArtId } from '@fendles/core/recipes/artwork/paintings'
import { paths } from '@fendles/core/wire/paths'
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'

type Props = {
  kind: DrawingKind
  /** Without one its place stays empty, so that rows keep their layout. */
  art: IngredientArtId | EquipmentArtId | null
  /** Of its sides. */
  size: number | '100%'
}

/** An ingredient or a tool, drawn beside words that name it. Once seen it is there offline too. */
export function RecipeArt({ kind, art, size }: Props) {
  const isOnline = useOnline()
  return (
    <View aria-hidden style={{ width: size, aspectRatio: 1 }}>
      {art !== null && (
        <Image
          // One that couldn't be loaded is asked for again with the network.
          key={`${art} ${isOnline}`}
          source={API_URL + paths.recipe.drawing(kind, art)}
          cachePolicy="memory-disk"
          contentFit="contain"
          style={StyleSheet.absoluteFill}
        />
      )}
    </View>
  )
}
