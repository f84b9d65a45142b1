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

/** This device's copy of the setting, for offline use. */
const copySchema = z.object({
  units: recipeUnitsSettingSchema.nullable(),
  /** Whether the setting was changed here and not yet sent. If so, the server's setting is ignored. */
  isUnsent: z.boolean(),
})

type StoredCopy = z.infer<typeof copySchema>

/** The person's units for recipes, shared by all their devices. Null while loading. */
export function useRecipeUnits(): { units: UnitSystem | null; change(units: UnitSystem): void } {
  const { data: person } = useMe()
  const isOnline = useOnline()
  const { mutate: changePerson } = useChangePerson()
  const { value, isLoading, setValue } = useStringPref('pref_recipe_units')
  const stored = copySchema.safeParse(parsedJson(value)).data ?? { units: null, isUnsent: false }
  const store = (next: StoredCopy) => setValue(JSON.stringify(next))
  const { units, isUnsent } = stored

  const send = useEffectEvent((recipeUnits: UnitSystem) =>
    changePerson({ recipeUnits }, { onSuccess: () => store({ ...stored, isUnsent: false }) }),
  )
  useEffect(() => {
    if (isUnsent && isOnline && units && units !== 'original') send(units)
  }, [isUnsent, isOnline, units])

  const saved = person?.recipeUnits
  const updateCopy = useEffectEvent((onServer: StoredCopy['units']) => {
    if (!isUnsent && onServer !== units) store({ units: onServer, isUnsent: false })
  })
  useEffect(() => {
    if (saved !== undefined && !isLoading) updateCopy(saved)
  }, [saved, isLoading])

  const setting = isUnsent || saved === undefined ? units : saved
  return {
    units: isLoading ? null : unitSystemFor(setting, phoneRegion()),
    change: (next) => store({ units: next, isUnsent: true }),
  }
}
