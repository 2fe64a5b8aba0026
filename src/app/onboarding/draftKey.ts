/** The steps towards a first space. They outlast a sign-out: whoever comes back goes on there. */
export const onboardingDraftKey = (accountId: string) =>
  `quillorant:onboarding:supabase:${accountId}`;

/** Called once the account has a space, wherever it was made. */
export function removeOnboardingDraft(accountId: string): void {
  try {
    localStorage.removeItem(onboardingDraftKey(accountId));
  } catch {}
}
