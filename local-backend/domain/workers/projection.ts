/*
 * Builds the page of one worker as one viewer gets it. The sight is worked out first and ends the
 * call with a 404 where there is no page; its section flags then go to the helpers below, which
 * pass a value on or put null, an empty list or an empty object in its place. Card, details and
 * pictures are read whole from the database, so the narrowing happens while the answer is put
 * together. A new member has to be tied to its flag here, or it reaches whoever may open the page.
 */
import type { Availability, ItemDocuments } from '#features/worker-profile/page/profile.records.ts';
import type {
  ViewerRelationship,
  WorkerPublicProjection,
} from '#features/profile/page/projection.records.ts';
import notifications from '../../channels/notifications.ts';
import type { Tools } from '../../core/tools.ts';
import { detailsForOthers } from '../agenda/availability.ts';
import { type Context, mayAct } from '../contexts.ts';
import { followerCount, isFollowing } from '../follows.ts';
import { identityCard } from '../identities.ts';
import { consentOf } from '../music/link.ts';
import { tieBetween } from '../network.ts';
import { latestReviewsOf } from '../reviews.ts';
import { picturesOf } from './pictures.ts';
import type { ProfileDetails } from './profiles.ts';
import { requireSight, type Sight } from './sight.ts';

/**
 * One flag for each section, already narrowed by one another in `sightOf`: `hourly_rate` is true
 * only where `flash_profile` is, and that only where `availability` is.
 */
type Access = Sight['sections'];

/** A worker's page for one viewer. What they may not see is left out here, never by the client. */
export function projectWorker(
  { db, joined, media }: Tools,
  viewer: Context | null,
  id: string,
  preview = false,
): WorkerPublicProjection {
  // Has to come before the other reads. It refuses a worker who is missing or erased, and the
  // reads below count on a row being there.
  const sight = requireSight(db, viewer, id, preview);
  const { sections: access } = sight;
  const card = identityCard(db, 'worker', id)!;
  const details = detailsForOthers(db, id)!;
  const { portrait, cover } = picturesOf(db, id, sight);
  const { email, pec, phone, landline_phone, contact_notes } = details;
  // Null here empties both the rating and the summary further down. A preview ends up so too,
  // since its standing is never that of the owner.
  const reviews = access.reviews ? latestReviewsOf(db, id) : null;
  // A count gives one row even for an empty circle, so spreading it into `counts` yields 0 and not
  // a missing member.
  const circle = 'SELECT count(*) AS connections FROM network_circle WHERE context_id = ?';
  return {
    ok: true,
    publicView: true,
    isOwner: false,
    viewMode: viewer ? 'authenticated_visitor' : 'anonymous_visitor',
    previewAsVisitor: preview,
    profile: {
      id,
      full_name: card.name,
      alias: card.alias,
      professional_label: card.label,
      job_title: card.headline,
      location: card.city,
      bio: details.bio,
      rating: reviews?.average ?? null,
      profile_image_asset_id: portrait,
      cover_image_asset_id: cover,
      career_goals: goalsOf(details, access),
      education_level: access.education ? details.education_level : null,
      social_links: access.social_links ? details.social_links : null,
    },
    sections: sectionsOf(details, access, media),
    sectionAccess: {
      ...access,
      spotify: Boolean(viewer) && access.posts && consentOf(db, id).public_enabled,
    },
    availability: availabilityOf(details, access),
    contactInfo: access.contact_info ? { email, pec, phone, landline_phone, contact_notes } : null,
    counts: {
      ...db.get<{ connections: number }>(circle, id),
      radar: followerCount(db, id),
      experiences: access.work_experiences ? details.work_experiences.length : null,
    },
    presence: {
      can_view: access.online_presence,
      // Every open application listens to the inbox of whoever acts in it.
      is_online: access.online_presence && joined(notifications, id).size > 0,
    },
    reviewsSummary: reviews && { count: reviews.count, latest: reviews.latest },
    viewerRelationship: viewer ? relationshipOf(db, viewer, id) : { available: false },
  };
}

/** The editor sets contracts and work modes with the availability, and its card shows them. */
function goalsOf({ career_goals: goals }: ProfileDetails, access: Access) {
  // With goals hidden but availability shown, a viewer gets just the two lists that belong to the
  // availability; with both hidden, null.
  if (access.career_goals) return goals;
  const { engagement_types, work_modes } = goals;
  return access.availability ? { engagement_types, work_modes } : null;
}

/** Uploaded diplomas and certificates stay with their owner. */
const withoutUploads = <T extends ItemDocuments>(items: T[]) =>
  items.map(({ file_asset_ids: _uploads, ...item }) => item);

/**
 * In seconds: 24 times 3,600.
 */
const day = 86_400;

/** The files of a project are seen by whoever sees the project, also on a page that stays open for hours. */
const withAddresses = <T extends ItemDocuments>(items: T[], media: Tools['media']) =>
  items.map(({ file_asset_ids: uploads = [], ...item }) => {
    // An upload for which no address comes back is dropped here without failing the page.
    const addresses = uploads.flatMap((id) => media.steadyDocument(id, day) ?? []);
    // The asset ids are gone from the item either way. A project with one link of its own and two
    // uploads, one of them without an address, leaves with two `file_urls`.
    if (addresses.length === 0) return item;
    return { ...item, file_urls: [...(item.file_urls ?? []), ...addresses] };
  });

/**
 * A hidden section and one without entries both come out as an empty list. The client tells them
 * apart by `sectionAccess`.
 */
function sectionsOf(
  details: ProfileDetails,
  access: Access,
  media: Tools['media'],
): WorkerPublicProjection['sections'] {
  return {
    technical_skills: access.technical_skills ? details.technical_skills : [],
    languages: access.languages ? details.languages : [],
    work_experiences: access.work_experiences ? details.work_experiences : [],
    education: access.education ? withoutUploads(details.education) : [],
    certifications: access.certifications ? withoutUploads(details.certifications) : [],
    portfolio: access.portfolio ? withAddresses(details.portfolio_items, media) : [],
  };
}

/**
 * Gives an empty object where the availability is hidden. Otherwise the flash members are added
 * only with their own flag, as spreading `false` adds nothing.
 */
export function availabilityOf(details: ProfileDetails, access: Access): Availability {
  if (!access.availability) return {};
  const { available_contract, available_for_opportunities, preferences } = details;
  // The rate is taken out of the flash profile first, so that it returns only under its own flag
  // and never along with the rest.
  const { hourly_rate, ...flash } = details.flash_profile;
  return {
    available_contract,
    available_for_opportunities,
    preferences,
    ...(access.flash_profile && {
      available_for_flash: details.available_for_flash,
      flash_profile: { ...flash, ...(access.hourly_rate && { hourly_rate }) },
    }),
  };
}

/**
 * `can_manage` tells whether the viewer may act in their own context, not whether they may change
 * this worker. Messages need that right and an accepted tie as well.
 */
function relationshipOf(db: Tools['db'], viewer: Context, id: string): ViewerRelationship {
  const { status } = tieBetween(db, viewer, { type: 'worker', id });
  return {
    available: true,
    is_self: viewer.id === id,
    connection_status: status,
    can_message: status === 'accepted' && mayAct(viewer),
    can_manage: mayAct(viewer),
    is_in_radar: isFollowing(db, viewer.id, id),
  };
}
