import type { AccountRecord } from '#core/identity/auth.ts';
import { aliasBase } from '#core/identity/aliasRules.ts';
import { type Checked, having, nullable, oneOf, optional, text } from '#core/data/exact.ts';
import {
  type OnboardingIdentity,
  onboardingProfessionalMode,
  onboardingSpaceType,
} from './onboardingChoices.ts';

export const onboardingSteps = ['identity', 'profile', 'preview', 'finish'] as const;
export type OnboardingStep = (typeof onboardingSteps)[number];

const identity = oneOf('worker', 'freelance', 'professional', 'company');

/** What the person typed for the new space, finished or not. */
const profileDraft = having({
  type: oneOf('worker', 'company'),
  professional_mode: optional(oneOf('worker', 'freelance', 'professional')),
  name: text(),
  alias: text(),
  city: text(),
  imageUrl: nullable(text()),
  avatarPreview: nullable(text()),
});
export type ProfileDraft = Checked<typeof profileDraft>;

/** The choice of the first step for which the draft was begun. */
export const identityOf = ({ type, professional_mode }: ProfileDraft): OnboardingIdentity =>
  type === 'company' ? type : (professional_mode ?? 'worker');

const onboardingDraft = having({
  step: oneOf(...onboardingSteps),
  selectedIdentity: nullable(identity),
  profileDraft: nullable(profileDraft),
  selectedFinalIntent: nullable(oneOf('lavoro', 'network', 'creare')),
});
export type OnboardingDraftRecord = Checked<typeof onboardingDraft>;

const emptyDraft: OnboardingDraftRecord = {
  step: 'identity',
  selectedIdentity: null,
  profileDraft: null,
  selectedFinalIntent: null,
};

/** The steps as they were left on this device; from the beginning when they make no sense. */
export function readOnboardingDraft(key: string): OnboardingDraftRecord {
  try {
    const draft: unknown = JSON.parse(localStorage.getItem(key) ?? 'null');
    const isWhole = onboardingDraft(draft) && (draft.step === 'identity' || draft.profileDraft);
    return isWhole ? draft : emptyDraft;
  } catch {
    return emptyDraft;
  }
}

/** A full or closed storage costs the way back after a reload, and nothing else. */
export function writeOnboardingDraft(key: string, draft: OnboardingDraftRecord): void {
  try {
    localStorage.setItem(key, JSON.stringify(draft));
  } catch {}
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** What the account already tells; its address is private, so only the part before the @ helps. */
export function newProfileDraft(identity: OnboardingIdentity, user: AccountRecord): ProfileDraft {
  const name = textOf(user.full_name);
  const fallback = identity === 'company' ? 'azienda' : 'user';
  const alias = aliasBase(name || textOf(user.email).split('@')[0] || fallback);
  const image = identity === 'company' ? null : accountImageOf(user);
  return {
    type: onboardingSpaceType(identity),
    professional_mode: onboardingProfessionalMode(identity),
    name,
    alias,
    city: textOf(user.city),
    imageUrl: image,
    avatarPreview: image,
  };
}

const imageFields = ['profile_image', 'profile_image_url', 'avatar_url', 'picture', 'image_url'];

export function accountImageOf(user: AccountRecord): string | null {
  return imageFields.map((name) => textOf(user[name])).find(Boolean) ?? null;
}
