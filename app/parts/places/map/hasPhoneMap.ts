export const HAS_PHONE_MAP = true
