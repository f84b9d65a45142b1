import { useChangePerson, useMe } from '@fendles/app/base/person/personRecord'
import { phoneRegion } from '@fendles/app/base/platform/phoneRegion'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { useStringPref } from '@fendles/app/base/preferences/useStringPref'
import type { UnitSystem } from '@fendles/core/recipes/amounts/recipeUnits'
import { recipeUnitsSettingSchema } from '@fendles/core/recipes/amounts/recipeUnitsSetting'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { useEffect, useEffectEvent } from 'react'
import { z } from 'zod'
import { unitSystemFor } from './unitSystemFor'

/** The setting as this device knows it, for when there is no network. */
const heldSchema = z.object({
  units: recipeUnitsSettingSchema.nullable(),
  /** Chosen here and not yet on the server: it wins over what the server has. */
  isUnsent: z.boolean(),
})

type Held = z.infer<typeof heldSchema>

/** The units in which the person reads recipes, on all their devices. Null until they are known. */
export function useRecipeUnits(): { units: UnitSystem | null; change(units: UnitSystem): void } {
  const { data: person } = useMe()
  const isOnline = useOnline()
  const { mutate: changePerson } = useChangePerson()
  const { value, isLoading, setValue } = useStringPref('pref_recipe_units')
  const held = heldSchema.safeParse(parsedJson(value)).data ?? { units: null, isUnsent: false }
  const hold = (next: Held) => setValue(JSON.stringify(next))
  const { units, isUnsent } = held

  const send = useEffectEvent((recipeUnits: UnitSystem) =>
    changePerson({ recipeUnits }, { onSuccess: () => hold({ ...held, isUnsent: false }) }),
  )
  useEffect(() => {
    if (isUnsent && isOnline && units && units !== 'original') send(units)
  }, [isUnsent, isOnline, units])

  const saved = person?.recipeUnits
  const keepCopy = useEffectEvent((onServer: Held['units']) => {
    if (!isUnsent && onServer !== units) hold({ units: onServer, isUnsent: false })
  })
  useEffect(() => {
    if (saved !== undefined && !isLoading) keepCopy(saved)
  }, [saved, isLoading])

  const setting = isUnsent || saved === undefined ? units : saved
  return {
    units: isLoading ? null : unitSystemFor(setting, phoneRegion()),
    change: (next) => hold({ units: next, isUnsent: true }),
  }
}
