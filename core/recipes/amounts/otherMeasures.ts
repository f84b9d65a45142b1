import { recipeUnitName, type UnitSystem } from './recipeUnits'

export type Measure = { value: number; unit: string }

export const MM_IN_INCH = 25.4

export function ingredientIsButter(text: string): boolean {
  const [food = ''] = text.split(',', 1)
  return /(?<![\p{L}\p{N}])(?:butter|margarine)(?![\p{L}\p{N}])/iu.test(food)
}

/** Rounded to 5 degrees, like an oven's dial. */
export function convertTemperature({ value }: Measure, system: UnitSystem): Measure {
  return system === 'metric'
    ? { value: toNearest(((value - 32) * 5) / 9, 5), unit: '°C' }
    : { value: toNearest((value * 9) / 5 + 32, 5), unit: '°F' }
}

export function convertLength({ value, unit }: Measure, system: UnitSystem): Measure {
  if (system === 'us') {
    const mm = value * (recipeUnitName(unit) === 'cm' ? 10 : 1)
    const inches = mm / MM_IN_INCH
    // Round pan sizes to ½ inch, but thin slices to ⅛ inch, so that 3 mm doesn't become ¼ inch.
    const step = inches >= 4 ? 0.5 : inches < 0.5 ? 0.125 : 0.25
    return { value: Math.max(toNearest(inches, step), step), unit: 'in' }
  }
  const mm = value * MM_IN_INCH
  if (mm < 10) return { value: Math.max(Math.round(mm), 1), unit: 'mm' }
  return { value: toNearest(mm / 10, mm < 20 || mm > 50 ? 1 : 0.5), unit: 'cm' }
}

function toNearest(value: number, step: number): number {
  return Math.round(value / step) * step
}
