/*
 * Changes the kind of a stored thing, or throws a `Refusal` that says why it can't. The order of
 * the checks matters: a finished change is accepted first, then an undo, and only then do the
 * rules for new changes apply.
 */
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { parseAttributeMeta } from '@fendles/core/things/attributeMeta'
import { isSameTaskName } from '@fendles/core/things/identityKeys'
import {
  asKind,
  asKindBefore,
  isKindUndo,
  type KindChangeRefusal,
  kindChangeRefusal,
  kindChangeRefusalMessage,
} from '@fendles/core/things/kindChange'
import { thingKindSchema } from '@fendles/core/things/thingKinds'
import { NOT_ALLOWED_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal } from './outcome'
import { type Thing, thingOf } from './thingOf'

/**
 * Changes the kind of a thing, for example from a product to a task. Refuses if another device has
 * already changed it to a third kind.
 */
export function applyThingKind(
  { rows, now, madeAt }: OperationContext,
  op: OpOf<'entity_kind'>,
): Outcome {
  const { from, to } = op.payload
  const thing = thingOf(rows, op.entityId)
  const kind = thingKindSchema.parse(thing.kind)
  // Comes before the check for deletion, so a repeated change is accepted even if the thing has
  // been deleted since.
  if (kind === to) return APPLIED
  if (thing.deleted_at !== null) refuse({ code: 'not_found' })
  const attribute_meta = parseAttributeMeta(JSON.parse(thing.attribute_meta))
  const changed = { ...thing, kind, attributes: JSON.parse(thing.attributes), attribute_meta }
  // An undo can go in a direction that is otherwise refused, such as from a task back to a
  // product, so it must be recognized before `kindChangeRefusal` runs.
  if (isKindUndo({ from, to }, changed)) {
    rows.update(things, thing.id, { ...asKindBefore(to, changed), updated_at: now })
    return APPLIED
  }
  const refusal = kindChangeRefusal({ from, to }, changed)
  if (refusal) refuse(refusal)
  const twin = to === 'task' && findTaskWithSameName(rows, thing)
  if (twin) refuse({ code: 'already_a_task', name: twin.name })

  rows.update(things, thing.id, { ...asKind(to, changed, new Date(madeAt)), updated_at: now })
  return APPLIED
}

function findTaskWithSameName(rows: AccountRows, thing: Thing): Thing | undefined {
  // Joins the links table to itself to get the live tasks of every note that has a live link to
  // the thing. Names are compared outside the query, because `isSameTaskName` also matches “Call
  // Ann!” with “Call Ann”.
  const inItsNotes = Sql`"kind" = 'task' AND "deleted_at" IS NULL AND "id" IN (
    SELECT task_link."entity_id" FROM "item_entities" AS thing_link JOIN "item_entities" AS task_link
      ON task_link."account" = thing_link."account" AND task_link."item_id" = thing_link."item_id"
    WHERE thing_link."account" = ? AND thing_link."entity_id" = ?
      AND thing_link."deleted_at" IS NULL AND task_link."deleted_at" IS NULL)`
  return rows
    .where(things, inItsNotes, rows.account, thing.id)
    .find(({ name }) => isSameTaskName(name, thing.name))
}

function refuse(reason: KindChangeRefusal): never {
  throw new Refusal(NOT_ALLOWED_CODE, kindChangeRefusalMessage(reason))
}
