import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { NOT_SAVED } from '../../base/frame/succeedsOrShowsError'

export function whyNotFiled(error: unknown): string {
  return error instanceof FendleRuleError ? error.message : NOT_SAVED
}
