import { z } from 'zod'

/** Identifies one installation to Expo's notification service. */
const expoPushTokenSchema = z.string().regex(/^Expo(nent)?PushToken\[[^\]\s]{1,200}\]$/)

/** Where the server can send notifications while the app is closed. */
export const notificationTargetSchema = z.object({
  channel: z.literal('expo'),
  installId: z.string().min(1).max(100),
  label: z.string().min(1).max(100),
  expoPushToken: expoPushTokenSchema,
})

export type NotificationTarget = z.infer<typeof notificationTargetSchema>
