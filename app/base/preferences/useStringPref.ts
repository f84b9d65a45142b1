import { useMutation } from '@tanstack/react-query'
import { setPref } from './preferences'
import { prefQueryKey, usePrefQuery } from './prefQuery'

/** `value` only changes after the new text has been stored. */
export function useStringPref(name: string) {
  const { data: value = null, isPending } = usePrefQuery(name)
  const { mutate: setValue } = useMutation({
    mutationFn: (text: string) => setPref(name, text),
    onSuccess: (_done, text, _before, { client }) => client.setQueryData(prefQueryKey(name), text),
  })
  return { value, isLoading: isPending, setValue }
}
