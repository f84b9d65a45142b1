import { API_URL } from '@fendles/app/base/config/buildConfig'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import type { DrawingKind } from '@fendles/core/recipes/artwork/drawing'
import type { EquipmentArtId, IngredientArtId } from '@fendles/core/recipes/artwork/paintings'
import { paths } from '@fendles/core/wire/paths'
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'

type Props = {
  kind: DrawingKind
  /** If null, the space stays empty, so that rows keep their layout. */
  art: IngredientArtId | EquipmentArtId | null
  size: number | '100%'
  onMissing?(): void
}

export function RecipeArt({ kind, art, size, onMissing }: Props) {
  const isOnline = useOnline()
  return (
    <View aria-hidden style={{ width: size, aspectRatio: 1 }}>
      {art !== null && (
        <Image
          // Try again to load a missing drawing when the network returns.
          key={`${art} ${isOnline}`}
          source={API_URL + paths.recipe.drawing(kind, art)}
          cachePolicy="memory-disk"
          contentFit="contain"
          onError={onMissing}
          style={StyleSheet.absoluteFill}
        />
      )}
    </View>
  )
}
