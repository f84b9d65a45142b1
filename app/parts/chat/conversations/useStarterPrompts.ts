import { useRead } from '@fendles/app/base/library/useRead'
import {
  type ActiveFendle,
  mostActiveFendlesRead,
} from '@fendles/client/reads/fendles/fendleCounts'
import { starterQuestion } from '@fendles/core/chat/starterQuestion'
import type { ChatSuggestion } from '@fendles/core/chat/suggestions'
import { count } from '@fendles/core/wording/count'

const MAX_STARTERS = 4

export function useStarterPrompts(): ChatSuggestion[] {
  return useRead(mostActiveFendlesRead(MAX_STARTERS), (fendles) => fendles.map(starterAbout)).data
}

function starterAbout({ id, name, noteCount }: ActiveFendle): ChatSuggestion {
  const prompt = starterQuestion(name)
  return { key: id, label: prompt, prompt, reason: count(noteCount, 'note') }
}
