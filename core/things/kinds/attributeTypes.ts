import { z } from 'zod'

export const text = z.string().optional()
export const number = z.number().optional()
export const texts = z.array(z.string()).optional()
