import { createContext, useContext, useEffect, useState } from 'react'
import type { NoteCardKind } from './cards/noteCardKinds'

/** Actions that one part of a note page provides for the others, so that the parts don't depend on each other. */
type NotePageActions = {
  openCard(kind: NoteCardKind): void
  /**
   * Plays the note's source video from the time in a link such as `…#t=75`. Returns false for all
   * other links.
   */
  seekSource(link: string): boolean
}

type ActionName = keyof NotePageActions

type Registry = {
  actions: NotePageActions
  /**
   * Registers an action and returns a function that removes it. If several parts provide the same action, the last
   * one is used.
   */
  offer<Name extends ActionName>(name: Name, action: NotePageActions[Name]): () => void
}

const NotePageActionsContext = createContext<Registry | null>(null)

/** Pass the result to `NotePageActionsProvider`, around everything on one note page. */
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

/** An action does nothing if no part of the page provides it, or outside a note page. */
export function useNotePageActions(): NotePageActions {
  return useContext(NotePageActionsContext)?.actions ?? OUTSIDE.actions
}

const OUTSIDE = createRegistry()

/** Provides an action to the whole page while this component is mounted. Pass null to withdraw it. */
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
