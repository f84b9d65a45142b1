import type { UnitSystem } from '@fendles/core/recipes/amounts/recipeUnits'
import type { Person } from '@fendles/core/wire/person'

const US_REGIONS = ['US', 'LR', 'MM']

export function unitSystemFor(setting: Person['recipeUnits'], region: string | null): UnitSystem {
  if (setting === 'metric' || setting === 'us') return setting
  return region !== null && US_REGIONS.includes(region) ? 'us' : 'metric'
}
