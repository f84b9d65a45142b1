import { startWithCapital } from '@fendles/core/values/startWithCapital'

/** Tools that people get out before they cook. Spoons and cups are left out, because nearly every recipe needs them. */
const TOOLS = [
  'frying pan|skillet',
  'saucepan',
  'stockpot|casserole|dutch oven|large pot',
  'baking (?:tray|sheet)',
  'baking dish|roasting tin|roasting pan',
  '(?:cake|loaf|muffin|springform|tart|pie) (?:tin|pan|dish)',
  'mixing bowl|large bowl',
  'whisk(?= (?:attachment|in hand))|balloon whisk',
  'rolling pin',
  'spatula',
  'colander',
  'sieve|strainer',
  'food processor',
  'blender',
  'grater',
  'thermometer',
  'wire rack',
  'wok',
  'griddle',
]
const NAMED = TOOLS.map((names) => new RegExp(`\\b(?:${names})\\b`, 'i'))

/** For recipes without a list of tools. */
export function findToolsInSteps(steps: readonly string[]): string[] {
  const text = steps.join('\n')
  return NAMED.flatMap((pattern) => {
    const name = pattern.exec(text)?.[0]
    return name ? startWithCapital(name.toLowerCase().replace(/^large /, '')) : []
  })
}
