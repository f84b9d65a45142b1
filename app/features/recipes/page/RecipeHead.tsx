import {
  DocumentEyebrow,
  DocumentMetaLine,
  DocumentTitle,
} from '@fendles/app/parts/documents/DocumentHead'
import { recipePaint } from '@fendles/app/parts/recipes/recipePaint'
import { recipePaintings } from '@fendles/app/parts/recipes/shown/recipePaintings'
import { useRecipeImage } from '@fendles/app/parts/recipes/useRecipeImage'
import type { SavedThing } from '@fendles/client/reads/savedThings'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { thingPictureUrl } from '@fendles/core/things/thingPicture'
import { useTheme } from '@fendles/design/theme/useTheme'
import { RecipeHero } from './RecipeHero'

type Props = {
  thing: SavedThing
  /** Null until it has loaded. */
  recipe: LoadedRecipe | null
  /** "Italian · Dinner" */
  kinds: string | null
}

export function RecipeHead({ thing, recipe, kinds }: Props) {
  const theme = useTheme()
  const image = useRecipeImage({
    picture: thingPictureUrl(thing.attributes),
    paintings: recipe && recipePaintings(recipe),
  })
  return (
    <>
      <RecipeHero image={image} />
      <DocumentEyebrow label="Recipe" color={recipePaint(theme).amount} />
      <DocumentTitle title={thing.name} />
      {kinds && <DocumentMetaLine text={kinds} lines={2} />}
    </>
  )
}
