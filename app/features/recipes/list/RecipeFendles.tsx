import { ThingFendlePicker } from '@fendles/app/parts/things/ThingFendlePicker'
import { useThing } from '@fendles/app/parts/things/useThing'
import type { ThingId } from '@fendles/core/ids/recordId'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'

type Props = {
  /** Null closes the sheet. */
  recipeId: ThingId | null
  onClose(): void
}

export function RecipeFendles({ recipeId, onClose }: Props) {
  const displayedId = useLastValueWhileClosing(recipeId !== null, recipeId)
  return (
    displayedId && <Picker recipeId={displayedId} visible={recipeId !== null} onClose={onClose} />
  )
}

type PickerProps = { recipeId: ThingId; visible: boolean; onClose(): void }

function Picker({ recipeId, ...sheet }: PickerProps) {
  const { data: page } = useThing(recipeId)
  return page && <ThingFendlePicker page={page} {...sheet} />
}
