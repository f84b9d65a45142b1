export type EmailMode = 'sign-in' | 'sign-up'

export const emailScreenWording = {
  'sign-in': {
    title: 'Sign in',
    primaryLabel: 'Sign in',
    primaryBusyLabel: 'Signing in…',
    togglePrompt: 'New here?',
    toggleAction: 'Create an account',
  },
  'sign-up': {
    title: 'Create account',
    primaryLabel: 'Continue',
    primaryBusyLabel: 'Continuing…',
    togglePrompt: 'Already have an account?',
    toggleAction: 'Sign in',
  },
} satisfies Record<EmailMode, Record<string, string>>
