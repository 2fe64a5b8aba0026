/** The steps towards a first space. They outlast a sign-out: whoever comes back goes on there. */
export const onboardingDraftKey = (accountId: string) =>
  `quillorant:onboarding:supabase:${accountId}`;
