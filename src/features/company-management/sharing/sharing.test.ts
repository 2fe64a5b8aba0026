/*
 * Checks the pure sharing and layout helpers, without rendering. One normalized company serves as
 * the stored side of the comparisons, and edited copies of it are diffed panel by panel.
 */
import { expect, it } from 'vitest';
import { moved, normalizeProfileLayout, withFeatured } from './profileLayout.records.ts';
import { diffCompanySharing, sharingChoicesOf, widensCompanyAudience } from './sharing.records.ts';

/**
 * Covers three odd inputs at once: an unknown audience for reels, null for one flag and no value
 * for the other.
 */
const stored = sharingChoicesOf({
  id: 'c1',
  visibility: { culture: 'public', reels: 'everybody' },
  accepts_collaboration_proposals: null,
});

it('shares nothing that was not chosen, except jobs and reviews', () => {
  const open = Object.entries(stored).filter(([, value]) => value === 'public' || value === true);
  // The order is that of companySharingSections, not that of the stored object.
  expect(open.map(([key]) => key)).toEqual(['culture', 'jobs', 'reviews']);
});

it('lets each panel save only what it shows', () => {
  // The constant assertion keeps 'public' and 'private' as literals; widened to string they would
  // not fit SharingChoices.
  const edited = {
    ...stored,
    contact_info: 'public',
    culture: 'private',
    accepts_spontaneous_applications: true,
  } as const;
  const diff = (panel: Parameters<typeof diffCompanySharing>[0]) =>
    diffCompanySharing(panel, stored, edited);
  expect(diff('privacy')).toEqual({ visibility: { contact_info: 'public' } });
  expect(diff('publication')).toEqual({ visibility: { culture: 'private' } });
  expect(diff('preferences')).toEqual({ accepts_spontaneous_applications: true });
  expect(widensCompanyAudience(diff('publication'))).toBe(false);
  expect(widensCompanyAudience({ visibility: { needs: 'followers' } })).toBe(false);
  expect(widensCompanyAudience({ visibility: { reels: 'public' } })).toBe(true);
});

it('keeps of a stored layout what fits', () => {
  const layout = normalizeProfileLayout({
    order: ['social', 'social', 'blog'],
    hidden: ['reality', 'contact'],
    featured: ['needs', 'needs', 'culture', 'social'],
    variants: { needs: 'huge', social: 'compact' },
  });
  // Repeats and unknown keys go, and missing cards are filled in after social.
  expect(layout).toEqual({
    order: ['social', 'reality', 'culture', 'projects', 'needs', 'contact'],
    hidden: ['contact'],
    featured: ['needs', 'culture'],
    variants: { social: 'compact' },
  });
  // Needs, culture and projects are cut to the last two.
  expect(withFeatured(layout, 'projects')).toEqual(['culture', 'projects']);
  expect(moved(layout.order, 'social', 1).slice(0, 2)).toEqual(['reality', 'social']);
  // Social is already first, so moving it up changes nothing.
  expect(moved(layout.order, 'social', -1)).toEqual(layout.order);
});
