import { readFact } from '@fendles/app/base/library/libraryFacts'
import { useLibraryFact } from '@fendles/app/base/library/useLibraryFact'
import { useChangePerson, useMe } from '@fendles/app/base/person/personRecord'
import { phoneRegion } from '@fendles/app/base/platform/phoneRegion'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import type { UnitSystem } from '@fendles/core/recipes/amounts/recipeUnits'
import { parsedJson } from '@fendles/core/values/parsedJson'
import type { Person } from '@fendles/core/wire/person'
import { useEffect, useEffectEvent } from 'react'
import { z } from 'zod'

const FACT = 'pref_recipe_units'

/** The latest choice on this device. */
const choiceSchema = z.object({
  units: z.enum(['metric', 'us']).nullable(),
  /** While it isn't sent yet, the server's setting is ignored. */
  isUnsent: z.boolean(),
})

type StoredChoice = z.infer<typeof choiceSchema>

/**
 * The units that the person chose for recipes on any of their devices, or the usual ones of the phone's region. Null
 * while loading.
 */
export function useRecipeUnits(): { units: UnitSystem | null; change(units: UnitSystem): void } {
  const { data: person } = useMe()
  const isOnline = useOnline()
  const { mutateAsync: changePerson } = useChangePerson()
  const { value, isLoading, setValue } = useLibraryFact(FACT)
  const stored = choiceSchema.safeParse(parsedJson(value)).data ?? { units: null, isUnsent: false }
  const store = (next: StoredChoice) => setValue(JSON.stringify(next))
  const { units, isUnsent } = stored

  const send = useEffectEvent(async (recipeUnits: UnitSystem) => {
    await changePerson({ recipeUnits })
    // The person may have chosen other units in the meantime.
    if ((await readFact(FACT)) === value) store({ ...stored, isUnsent: false })
  })
  useEffect(() => {
    // If sending fails, this effect tries again when the phone is back online or when another page
    // that uses this hook opens.
    if (isUnsent && isOnline && units) send(units).catch(() => {})
  }, [isUnsent, isOnline, units])

  const setting = isUnsent || !person ? units : person.recipeUnits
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
