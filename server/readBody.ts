import type { Context } from 'hono'
import { HTTPException } from 'hono/http-exception'
import type { z } from 'zod'

/** The request's JSON in the shape asked for; any other body ends the request with a plain 400. */
export async function readBody<Schema extends z.ZodType>(
  c: Context,
  schema: Schema,
): Promise<z.infer<Schema>> {
  const json = await c.req.json().catch(() => null)
  // While a slow body arrives, the account that it is for may be deleted.
  c.get('checkSession')?.()
  const body = schema.safeParse(json)
  if (body.success) return body.data
  const [issue] = body.error.issues
  const place = issue?.path.join('.') || 'body'
  throw new HTTPException(400, { message: `${place}: ${issue?.message}` })
}
