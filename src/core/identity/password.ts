/** Blanks around a password count as part of it, but make it no harder to guess. */
export const isStrongPassword = (password: string) =>
  password.trim().length >= 12 && password.length <= 128;
