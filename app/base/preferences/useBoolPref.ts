import { useMutation } from '@tanstack/react-query'
import { type BoolSetter, boolPrefChange } from './boolPrefChange'
import { setPref } from './preferences'
import { usePrefQuery } from './prefQuery'

/** A yes/no preference for a switch; `fallback` holds until the person has chosen. */
export function useBoolPref(name: string, fallback: boolean, setter?: BoolSetter) {
  const { data: stored = null, isPending } = usePrefQuery(name)
  const store: BoolSetter = setter ?? ((on) => setPref(name, on ? '1' : '0'))
  const { mutate: setValue } = useMutation(boolPrefChange(name, store))
  return { value: stored === null ? fallback : stored === '1', isLoading: isPending, setValue }
}
