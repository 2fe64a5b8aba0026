/*
 * Defines what the Reel form holds and derives from it the author's card, the price label, the
 * published details and the record for the preview. Data flows one way: profiles become an author,
 * the author suggests a price, and fields pass through reelDetails, which preview and publication
 * share. The functions keep no state and replace missing values with fixed texts or null.
 */
import type { UserContextValue } from '#core/identity/userContext.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { FlashReelRecord } from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import {
  jobCategoryColor,
  normalizeJobCategory,
} from '#features/job-publication/rules/categories.records.ts';
import { industryLabel } from '#features/company-profile/hero/companyIdentity.records.ts';

export type PriceType = 'hourly' | 'total';

export interface ReelFields {
  title: string;
  category: string;
  priceType: PriceType;
  /** As an `AmountField` holds it. */
  priceText: string;
}

export const longestReelTitle = 60;
/**
 * Its category is also what normalizeJobCategory receives as a fallback in reelDetails.
 */
export const untitledReel = { title: '', category: 'tecnologia_informatica' };

/**
 * Skips empty strings as well as null and other types, which `??` alone would not: '' followed by
 * 'Roma' gives 'Roma'.
 */
const firstText = (...values: unknown[]) =>
  values.find((value): value is string => typeof value === 'string' && value !== '');

type Profiles = Pick<UserContextValue, 'activeContext' | 'workerProfile' | 'companies'>;

function companyCard({ activeContext, companies }: Profiles, id: string) {
  // If the id is not in the list, name and logo fall back to the active context, then to the fixed
  // texts.
  const company = companies.find((each) => each.id === id);
  const industry = firstText(company?.industry);
  return {
    name: firstText(company?.name, activeContext.companyName) ?? 'Azienda',
    avatar_asset_id: company?.logo_asset_id,
    avatar_url: firstText(company?.logo_url, company?.logo, activeContext.companyLogo),
    role: industry ? industryLabel(industry) : 'Azienda',
    location: firstText(company?.city, company?.address) ?? '—',
    hourlyRate: null,
  };
}

function workerCard({ workerProfile: worker }: Profiles) {
  // An hourly rate that is missing, zero or not a number becomes null here, so that no "0" is
  // suggested as a price.
  return {
    name: firstText(worker?.full_name, worker?.alias) ?? 'Profilo',
    avatar_asset_id: worker?.profile_image_asset_id,
    avatar_url: firstText(worker?.profile_image_url, worker?.avatar_url, worker?.profile_image),
    role: firstText(worker?.job_title, worker?.title) ?? 'Professionista',
    location: firstText(worker?.location, worker?.city) ?? 'La tua città',
    hourlyRate: Number(worker?.hourly_rate) || null,
  };
}

/** Who signs the Reel, as the preview shows them. */
export const reelAuthorCard = (
  profiles: Profiles,
  { context_type, context_id }: ProfileTarget,
) => ({
  context_type,
  context_id,
  ...(context_type === 'company' ? companyCard(profiles, context_id) : workerCard(profiles)),
});
export type ReelAuthor = ReturnType<typeof reelAuthorCard>;

/**
 * A worker with a rate of 25 starts with 'hourly' and '25'. A company has no rate, so it starts
 * with 'total' and an empty text.
 */
export const defaultPrice = (author: ReelAuthor): Pick<ReelFields, 'priceType' | 'priceText'> => ({
  priceType: author.context_type === 'company' ? 'total' : 'hourly',
  priceText: String(author.hourlyRate ?? ''),
});

export function reelPrice({ priceText, priceType }: Pick<ReelFields, 'priceText' | 'priceType'>) {
  const amount = Number(priceText);
  // Empty text and '0' both give 0, and '1,2,3' gives NaN. All three mean no price, and then the
  // type is null as well.
  if (!amount) return { price_type: null, price_amount: null, price_label: null };
  // Two decimals, dropped when they are zero: 28000 gives '28000.00' and then '28000', while 12.5
  // gives '12.50' and then '12,50'.
  const figure = amount.toFixed(2).replace(/\.00$/, '').replace('.', ',');
  const price_label = figure + (priceType === 'total' ? '€ tot' : '€/h');
  return { price_type: priceType, price_amount: amount, price_label };
}

/** All that is published besides the files. */
export function reelDetails(fields: ReelFields) {
  const title = fields.title.trim();
  const category = normalizeJobCategory(fields.category, untitledReel.category);
  // A blank title is '' after trimming and is left out, so the tags never hold an empty entry.
  const tags = [title, category].filter(Boolean);
  return { title, category, tags, color_theme: jobCategoryColor(category), ...reelPrice(fields) };
}

/** The unpublished Reel, as the viewer takes it. */
export function reelPreviewRecord(src: string, fields: ReelFields, author: ReelAuthor) {
  const details = reelDetails(fields);
  // The title follows the spread on purpose: the placeholder replaces a blank title in the
  // preview, while reelDetails still returns it blank for publication.
  return {
    ...details,
    id: 'flash-reel-preview',
    title: details.title || 'Titolo Reel',
    media: { src },
    author,
    author_context_type: author.context_type,
    author_context_id: author.context_id,
    likes_count: 0,
    comments_count: 0,
    viewer_has_liked: false,
  } satisfies FlashReelRecord;
}
