import type { AiPrefs } from '@fendles/core/wire/aiPrefs'
import type { LibrarianAutonomy, Person, UpdatePersonRequest } from '@fendles/core/wire/person'
import {
  type MutationState,
  mutationOptions,
  queryOptions,
  useMutation,
  useMutationState,
  useQuery,
} from '@tanstack/react-query'
import { api } from '../api/api'

export const ME_QUERY_KEY = ['me']

/** The signed-in person's settings on the server. */
export const meQuery = queryOptions({ queryKey: ME_QUERY_KEY, queryFn: api.getMe })

/** Includes every `PersonChange` that the server hasn't confirmed yet. */
export function useMe() {
  const { data, isLoading } = useQuery(meQuery)
  const changes = useMutationState<MutationState<Person, Error, PersonChange>>({
    filters: { mutationKey: personChange.mutationKey, status: 'pending' },
  })
  let person = data
  for (const { variables } of changes) {
    if (person && variables) person = withChange(person, variables)
  }
  return { data: person, isLoading }
}

/** Changes that screens show immediately, before the server has confirmed them. */
export type PersonChange =
  | Omit<UpdatePersonRequest, 'thirdPartyAiConsent' | 'timezone' | 'locale'>
  | { autonomy: Partial<LibrarianAutonomy> }
  | Pick<AiPrefs, 'aiSuggestSubcategories'>

export function useChangePerson() {
  return useMutation(personChange)
}

export function withChange(person: Person, change: PersonChange): Person {
  if (!('autonomy' in change)) return { ...person, ...change }
  const { autonomy } = person
  return { ...person, autonomy: autonomy && { ...autonomy, ...change.autonomy } }
}

/** Whether outside AI services may process the person's notes. A new answer is shown once the server has it. */
export type AiAnswer = 'allowed' | 'declined'

export function useAnswerAiChoice() {
  return useMutation(aiAnswer)
}

export const personChange = savedOnServer({
  key: ['me', 'change'],
  save: (change: PersonChange) => {
    if ('autonomy' in change) return api.updateLibrarianAutonomy(change.autonomy)
    if ('aiSuggestSubcategories' in change) return api.updateAiPrefs(change)
    return api.updatePerson(change)
  },
})

const aiAnswer = savedOnServer({
  key: ['me', 'ai'],
  save: (answer: AiAnswer) => api.updatePerson({ thirdPartyAiConsent: answer }),
})

type Saving<Change> = { key: string[]; save(change: Change): Promise<Person> }

function savedOnServer<Change>({ key, save }: Saving<Change>) {
  return mutationOptions({
    mutationKey: key,
    // Sent one at a time, so that the last change wins.
    scope: { id: 'me' },
    mutationFn: save,
    // `onSuccess` updates this cache entry. A sign-out removes the entry, so a late response can't
    // change the next person's settings.
    onMutate: (_change, { client }) => client.getQueryCache().find({ queryKey: ME_QUERY_KEY }),
    async onSuccess(person, _change, cacheEntry) {
      // A request that started earlier would restore the old settings.
      await cacheEntry?.cancel({ silent: true })
      cacheEntry?.setData(person)
    },
    // The server may have applied the change anyway.
    onError: (_error, _change, _cacheEntry, { client }) =>
      void client.invalidateQueries({ queryKey: ME_QUERY_KEY }),
  })
}
