import { createContext, useContext, useEffect, useState } from 'react'
import type { NoteCardKind } from './cards/noteCardKinds'

/** What the parts of one note page do for each other, without knowing one another. */
type NotePageActions = {
  /** Brings a card into view. */
  openCard(kind: NoteCardKind): void
  /** Plays the moment of the note's source that a link leads to; false for any other link. */
  seekSource(link: string): boolean
}

type ActionName = keyof NotePageActions

type Registry = {
  actions: NotePageActions
  /** Gives the way to withdraw the offer. The last part that offers an action does it. */
  offer<Name extends ActionName>(name: Name, action: NotePageActions[Name]): () => void
}

const NotePageActionsContext = createContext<Registry | null>(null)

/** Give it to `NotePageActionsProvider`, around everything on one note page. */
export function useNotePageRegistry(): Registry {
  return useState(createRegistry)[0]
}

export const NotePageActionsProvider = NotePageActionsContext.Provider

function createRegistry(): Registry {
  const offered: Partial<NotePageActions> = {}
  return {
    actions: {
      openCard: (kind) => offered.openCard?.(kind),
      seekSource: (link) => offered.seekSource?.(link) ?? false,
    },
    offer(name, action) {
      offered[name] = action
      return () => {
        if (offered[name] === action) delete offered[name]
      }
    },
  }
}

/** Actions that no part offers right now, or that are asked for outside a note page, do nothing. */
export function useNotePageActions(): NotePageActions {
  return useContext(NotePageActionsContext)?.actions ?? OUTSIDE.actions
}

const OUTSIDE = createRegistry()

/** Offers an action to the whole page while this part is on it; null withdraws it. */
export function useProvideNotePageAction<Name extends ActionName>(
  name: Name,
  action: NotePageActions[Name] | null,
): void {
  const registry = useContext(NotePageActionsContext)
  useEffect(
    () => (action === null ? undefined : registry?.offer(name, action)),
    [registry, name, action],
  )
}
