import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { View } from 'react-native'
import type { EmptyRecipe } from './emptyRecipe'
import { MissingPart } from './MissingPart'
import { RecipeBeingRead } from './RecipeBeingRead'

type Props = {
  empty: EmptyRecipe
  onReadAgain(): void
  onTypeIn(): void
}

export function EmptyRecipeView({ empty, onReadAgain, onTypeIn }: Props) {
  if (empty.kind === 'reading') return <RecipeBeingRead line={empty.line} />
  return (
    <View style={[documentStyles.margins, documentStyles.band]}>
      <MissingPart
        text={empty.line}
        onTryAgain={empty.canTryAgain ? onReadAgain : null}
        onTypeIn={onTypeIn}
        testID="recipe-unread"
      />
    </View>
  )
}
