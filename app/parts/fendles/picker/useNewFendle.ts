import type { FendleId } from '@fendles/core/ids/recordId'
import { announce } from '@fendles/design/messages/announce'
import { useState } from 'react'
import { useCreateFendle } from '../fendleActions'

export type FendleCreator = ReturnType<typeof useNewFendle>

export function useNewFendle(onCreated: (id: FendleId) => void) {
  const createFendle = useCreateFendle()
  const [isCreating, setCreating] = useState(false)
  const [problem, setProblem] = useState<{ name: string; text: string } | null>(null)

  async function create(name: string): Promise<void> {
    if (isCreating) return
    setCreating(true)
    try {
      onCreated(await createFendle({ name, parentId: null }))
      announce(`Created ${name}`)
    } catch (error) {
      setProblem({ name, text: error instanceof Error ? error.message : String(error) })
    }
    setCreating(false)
  }
  return { isCreating, problem, create }
}
