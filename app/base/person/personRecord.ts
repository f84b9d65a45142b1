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

/** What the server keeps about the signed-in person. */
export const meQuery = queryOptions({ queryKey: ME_QUERY_KEY, queryFn: api.getMe })

/** The record as the person sees it: with the changes that are still on their way. */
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

/** Settings that show what was chosen before the server has answered. */
export type PersonChange =
  | Omit<UpdatePersonRequest, 'thirdPartyAiConsent' | 'timezone' | 'locale'>
  | { autonomy: Partial<LibrarianAutonomy> }
  | Pick<AiPrefs, 'aiSuggestSubcategories'>

/** `mutate({ librarianEnabled: false })` */
export function useChangePerson() {
  return useMutation(personChange)
}

export function withChange(person: Person, change: PersonChange): Person {
  if (!('autonomy' in change)) return { ...person, ...change }
  const { autonomy } = person
  return { ...person, autonomy: autonomy && { ...autonomy, ...change.autonomy } }
}

/** The answer to whether outside AI services may work on the notes. It holds once the server has it. */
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
    // One by one, in their order, so that the last one holds.
    scope: { id: 'me' },
    mutationFn: save,
    // The record as it is cached now: after a sign-out, the answer must not reach the next person's.
    onMutate: (_change, { client }) => client.getQueryCache().find({ queryKey: ME_QUERY_KEY }),
    async onSuccess(person, _change, record) {
      // A read that began earlier would bring the old settings back.
      await record?.cancel({ silent: true })
      record?.setData(person)
    },
    // The server may have taken it all the same.
    onError: (_error, _change, _record, { client }) =>
      void client.invalidateQueries({ queryKey: ME_QUERY_KEY }),
  })
}
