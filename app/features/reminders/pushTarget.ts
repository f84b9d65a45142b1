import {
  type NotificationTarget,
  notificationTargetSchema,
} from '@fendles/core/wire/notificationTargets'

export type Device = { platform: string; isPad: boolean }

type Install = Device & { installId: string; token: string }

/** Null if the token can't be used. */
export function pushTarget({ installId, token, ...device }: Install): NotificationTarget | null {
  const target = { channel: 'expo', installId, label: phoneLabel(device), expoPushToken: token }
  return notificationTargetSchema.safeParse(target).data ?? null
}

function phoneLabel({ platform, isPad }: Device): string {
  if (platform === 'ios') return isPad ? 'iPad' : 'iPhone'
  return platform === 'android' ? 'Android phone' : 'Phone'
}
