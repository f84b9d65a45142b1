import { useChangePerson, useMe } from '@fendles/app/base/person/personRecord'
import { phoneRegion } from '@fendles/app/base/platform/phoneRegion'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { getPref } from '@fendles/app/base/preferences/preferences'
import { useStringPref } from '@fendles/app/base/preferences/useStringPref'
import type { UnitSystem } from '@fendles/core/recipes/amounts/recipeUnits'
import { recipeUnitsSettingSchema } from '@fendles/core/recipes/amounts/recipeUnitsSetting'
import { parsedJson } from '@fendles/core/values/parsedJson'
import type { Person } from '@fendles/core/wire/person'
import { useEffect, useEffectEvent } from 'react'
import { z } from 'zod'

const PREF = 'pref_recipe_units'

/** This device's copy of the setting, for offline use. */
const copySchema = z.object({
  units: recipeUnitsSettingSchema.nullable(),
  /** Whether the setting was changed here and not yet sent. If so, the server's setting is ignored. */
  isUnsent: z.boolean(),
})

type StoredCopy = z.infer<typeof copySchema>

/**
 * The units that the person chose for recipes on any of their devices, or the usual ones of the phone's region. Null
 * while loading.
 */
export function useRecipeUnits(): { units: UnitSystem | null; change(units: UnitSystem): void } {
  const { data: person } = useMe()
  const isOnline = useOnline()
  const { mutateAsync: changePerson } = useChangePerson()
  const { value, isLoading, setValue } = useStringPref(PREF)
  const stored = copySchema.safeParse(parsedJson(value)).data ?? { units: null, isUnsent: false }
  const store = (next: StoredCopy) => setValue(JSON.stringify(next))
  const { units, isUnsent } = stored

  const send = useEffectEvent(async (recipeUnits: UnitSystem) => {
    await changePerson({ recipeUnits })
    // The person may have chosen other units in the meantime.
    if ((await getPref(PREF)) === value) store({ ...stored, isUnsent: false })
  })
  useEffect(() => {
    // If sending fails, this effect tries again when the phone is back online or when another page
    // that uses this hook opens.
    if (isUnsent && isOnline && units && units !== 'original') send(units).catch(() => {})
  }, [isUnsent, isOnline, units])

  const serverUnits = person?.recipeUnits
  const updateCopy = useEffectEvent((onServer: StoredCopy['units']) => {
    if (!isUnsent && onServer !== units) store({ units: onServer, isUnsent: false })
  })
  useEffect(() => {
    if (serverUnits !== undefined && !isLoading) updateCopy(serverUnits)
  }, [serverUnits, isLoading])

  const setting = isUnsent || serverUnits === undefined ? units : serverUnits
  return {
    units: isLoading ? null : unitSystemFor(setting, phoneRegion()),
    change: (next) => store({ units: next, isUnsent: true }),
  }
}

const US_REGIONS = ['US', 'LR', 'MM']

function unitSystemFor(setting: Person['recipeUnits'], region: string | null): UnitSystem {
  if (setting === 'metric' || setting === 'us') return setting
  return region !== null && US_REGIONS.includes(region) ? 'us' : 'metric'
}
