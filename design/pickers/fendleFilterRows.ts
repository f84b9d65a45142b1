import type { FendleId } from '@fendles/core/ids/recordId'
import { foldTypedName } from '@fendles/core/ids/textFolding'
import type { FendlePigment } from '../colour/fendleColour'

export type PickerNode = {
  id: FendleId
  name: string
  count: number
  selected: boolean
  /** The default is true. */
  expanded?: boolean
  children?: readonly PickerNode[]
}

/** A top-level fendle, whose colour also applies to its nested fendles. */
export type PickerRoot = PickerNode & {
  pigment: Pick<FendlePigment, 'fill' | 'subFendleTint'> | null
  /** Shown after the name, for example "Shared by Ana". */
  about?: string
}

export type PickerRow = {
  id: FendleId
  name: string
  count: number
  selected: boolean
  /** 0 for a top-level fendle. */
  depth: number
  hasChildren: boolean
  expanded: boolean
  /** Null if the fendle has no colour. */
  squareColor: string | null
  /** Only set in search results, which aren't shown as a tree. */
  parentName: string | null
  about?: string
  /** For example "Home / Garden / Seeds". */
  path: string
}

export function expandWhere<Node extends PickerNode>(
  nodes: readonly Node[],
  isOpen: (id: FendleId) => boolean,
): Node[] {
  return nodes.map((node) => ({
    ...node,
    expanded: isOpen(node.id),
    children: expandWhere(node.children ?? [], isOpen),
  }))
}

/** The rows of a picker: the expanded part of the tree, or all fendles that match a search. */
export function fendleFilterRows(roots: readonly PickerRoot[], query = ''): PickerRow[] {
  const search = foldTypedName(query)
  if (search === '')
    return walkRoots(roots, { intoCollapsed: false }).map((row) => ({ ...row, parentName: null }))
  return walkRoots(roots, { intoCollapsed: true })
    .filter(({ name }) => foldTypedName(name).includes(search))
    .map((row) => ({ ...row, depth: 0, hasChildren: false, expanded: true }))
}

type Walk = { intoCollapsed: boolean }

function walkRoots(roots: readonly PickerRoot[], walk: Walk): PickerRow[] {
  return roots.flatMap((root) => {
    const { fill = null, subFendleTint = null } = root.pigment ?? {}
    const colourAt = (depth: number) => (depth === 0 ? fill : subFendleTint)
    const [first, ...nested] = walkFrom(root, null, { ...walk, colourAt })
    return first ? [{ ...first, about: root.about }, ...nested] : []
  })
}

function walkFrom(
  node: PickerNode,
  parent: PickerRow | null,
  walk: Walk & { colourAt(depth: number): string | null },
): PickerRow[] {
  const { id, name, count, selected, expanded = true, children = [] } = node
  const depth = parent === null ? 0 : parent.depth + 1
  const row: PickerRow = {
    id,
    name,
    count,
    selected,
    depth,
    hasChildren: children.length > 0,
    expanded,
    squareColor: walk.colourAt(depth),
    parentName: parent?.name ?? null,
    path: parent === null ? name : `${parent.path} / ${name}`,
  }
  if (!expanded && !walk.intoCollapsed) return [row]
  return [row, ...children.flatMap((child) => walkFrom(child, row, walk))]
}
