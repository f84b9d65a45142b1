import { mutationOptions } from '@tanstack/react-query'
import { showMessage } from '../frame/appMessage'
import { prefQueryKey } from './prefQuery'
import { REMINDER_WORDING } from './settingWording'

export type BoolSetter = (on: boolean) => Promise<void>

/** The switch moves at once, and goes back with a message when the change fails. */
export function boolPrefChange(name: string, setter: BoolSetter) {
  const queryKey = prefQueryKey(name)
  return mutationOptions({
    mutationKey: queryKey,
    mutationFn: setter,
    async onMutate(on, { client }) {
      // A read that began earlier would move the switch back.
      await client.cancelQueries({ queryKey })
      client.setQueryData(queryKey, on ? '1' : '0')
    },
    onError() {
      showMessage({ kind: 'failure', text: REMINDER_WORDING.failed })
    },
    async onSettled(_done, _error, _on, _before, { client }) {
      // Of several quick changes, the last one reads what is stored in the end.
      if (client.isMutating({ mutationKey: queryKey }) > 1) return
      await client.invalidateQueries({ queryKey, refetchType: 'all' })
    },
  })
}
