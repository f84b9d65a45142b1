import { placeAddressPart } from '@fendles/core/places/placeWording'
import type { PlaceSearchResult } from '@fendles/core/wire/placeSearch'
import { AppText } from '@fendles/design'
import { PlacesKindIcon } from '@fendles/design/glyphs/icons'
import { DenseRowTwoLine } from '@fendles/design/rows/DenseRowTwoLine'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon } from '@fendles/design/tokens'

type Props = {
  hit: PlaceSearchResult
  isSaved: boolean
  /** The action if `isSaved` is false: "Save" or "Use". */
  label: string
  onPress(): void
}

export function PlaceHitRow({ hit, isSaved, label, onPress }: Props) {
  const { secondary, accent } = useTheme().color
  const { name } = hit
  const address = placeAddressPart(hit)
  // Many towns share a name, so a screen reader must also say where each one is.
  const spokenPlace = [name, address].filter(Boolean).join(', ')
  return (
    <DenseRowTwoLine
      title={name}
      detail={address}
      leading={<PlacesKindIcon color={secondary} size={icon.mark} />}
      meta={
        <AppText type="footnote" color={isSaved ? secondary : accent}>
          {isSaved ? 'Saved ›' : label}
        </AppText>
      }
      onPress={onPress}
      accessibilityLabel={isSaved ? `${spokenPlace}, already saved` : `${label} ${spokenPlace}`}
      testID="place-hit"
    />
  )
}
