/*
 * Sample records for the saved screens: posts, a chat, a worker with a CV, a company and a job
 * list. They tell one story, in which the worker `g1` and the company `e1` return from record to
 * record, so that they can be combined. The types do part of the testing: Whole<T> makes each
 * optional member required and takes null away, at every depth, so a member added to a record
 * stops compiling here until it has a value. What a copy leaves out is named in the Unsaved types.
 */
import type { ConversationSummary } from '#features/chat/sync/chat.records.ts';
import type { PublicCompany } from '#features/company-profile/page/projection.records.ts';
import { jobFixture } from '#features/jobs/announcement/job.fixtures.ts';
import type { PostPollQuestion, PostRecord } from '#features/posts/adapter/post.records.ts';
import { samplePost, sampleReplies } from '#features/posts/adapter/replies.fixtures.ts';
import type { PollState } from '#features/posts/adapter/replies.records.ts';
import type { CvSections, WorkerProfile } from '#features/worker-profile/page/profile.records.ts';
import { uuidOf } from '../snapshots/snapshots.fixtures.ts';

/** A record with every member that its rule knows: a new one has to be given a value here. */
type Whole<T> = T extends readonly (infer I)[]
  ? Whole<I>[]
  : T extends object
    ? { [K in keyof T]-?: Whole<NonNullable<T[K]>> }
    : T;

/**
 * Taken out of the keys that `post` must have. The template covers every name that begins with an
 * underscore, such as `_author`. For the rest `post` is checked for presence alone, as the values
 * are `unknown`.
 */
type UnsavedOfPost = 'activity' | 'activity_snapshot' | `_${string}`;
/**
 * Typed by itself because the check on `post` does not look inside its members. The live state in
 * `votes` takes the same object.
 */
const poll: Whole<PostPollQuestion> = samplePost.poll;
/** Without mentions: their links are drawn in the live text only. */
const post = { ...samplePost, mentions: [], poll } satisfies Record<
  Exclude<keyof PostRecord, UnsavedOfPost>,
  unknown
>;
/** What the live poll reads for itself. */
export const votes: Whole<PollState> = {
  ...sampleReplies.pollState,
  poll,
  counts: [2, 1],
  can_vote: true,
};

/** Somebody else's and the reader's own with a poll, and a company's. */
export const posts: PostRecord[] = [
  post,
  {
    ...post,
    id: uuidOf(20),
    ...{ author_context_id: 'g1', can_edit: true, privacy: 'followers' },
    _author: { context_type: 'worker', context_id: 'g1', name: 'Giulia Ferrero' },
    ...{ content: 'La credenza è pronta', location: 'Asti', likes_count: 12, reposts_count: 3 },
  },
  {
    ...post,
    id: uuidOf(21),
    ...{ author_context_type: 'company', author_context_id: 'e1', poll: null, media: [] },
    _author: { context_type: 'company', context_id: 'e1', name: 'Edilnord', label: 'Edilizia' },
    ...{ content: 'Cerchiamo carpentieri', external_link: 'https://edilnord.test/lavora' },
  },
];

/**
 * Not archived, because pageImages() passes over the pictures of archived chats and the avatar
 * here would drop out. Its other party is the `e1` that also wrote the last of the posts.
 */
export const chat: Whole<ConversationSummary> = {
  id: 'c1',
  title: 'Restauro',
  otherIdentity: {
    context_type: 'company',
    context_id: 'e1',
    name: 'Edilnord',
    display_name: 'Edilnord s.r.l.',
    alias: 'edilnord',
    photo: '',
    avatar: '',
    avatar_asset_id: uuidOf(1),
    profile_path: '/e1',
    is_verified: true,
    is_online: true,
    has_active_story: true,
    has_unseen_story: true,
  },
  other_context_type: 'company',
  other_context_id: 'e1',
  other_is_online: true,
  hasUnread: true,
  unreadCount: 2,
  isPinned: true,
  isMuted: true,
  isArchived: false,
  last_message: 'A domani',
  last_message_date: '2026-03-05T14:05:00Z',
  last_message_status: 'read',
  last_message_sender_context_type: 'worker',
  last_message_sender_context_id: 'g1',
  is_disconnected: true,
  connection_status: 'removed',
};

/**
 * Left out before Whole is applied; otherwise the sample would have to give them values.
 */
type UnsavedOfWorker = 'career_goals' | 'social_links' | 'contact_info';
/**
 * The `g1` who wrote the second post, under the same name.
 */
export const workerOfCv: Whole<Omit<WorkerProfile, UnsavedOfWorker>> = {
  id: 'g1',
  full_name: 'Giulia Ferrero',
  alias: 'giulia',
  professional_label: 'Freelance',
  job_title: 'Falegname',
  location: 'Torino',
  bio: 'Restauro mobili.',
  rating: 4.6,
  profile_image_asset_id: '',
  cover_image_asset_id: '',
  profile_image: '',
  cover_image: '',
  education_level: 'diploma',
};

/**
 * Spread into the education and the work experience, which therefore share their dates; a test
 * that needs different ones has to override them after the spread.
 */
const period = { start_date: '2020-05', end_date: '2024-03', current: false };
/**
 * The spread copies one level deep, so the education and the portfolio entry hold the very same
 * two arrays: changing one in place changes the other.
 */
const documents = { file_url: '', file_urls: [], file_asset_ids: [] };
/**
 * Each list has one entry on purpose of the check: an empty list would fit the type too, and the
 * members of its entries would go unchecked.
 */
export const workerCv: Whole<Omit<CvSections, 'certifications'>> = {
  technical_skills: [
    { id: 's1', name: 'Incastri', category: 'Legno', level: 'Esperto', years_experience: 12 },
  ],
  languages: [{ id: 'l1', name: 'Tedesco', level: 'B2' }],
  education: [
    {
      ...period,
      ...documents,
      id: 'e1',
      level: 'Maturità',
      title: 'Arte del legno',
      school: 'Liceo Cottini',
      grade: '92',
      location: 'Biella',
    },
  ],
  work_experiences: [
    {
      ...period,
      id: 'w1',
      title: 'Restauratrice',
      company: 'Bottega Po',
      location: 'Asti',
      description: 'Sedie.',
    },
  ],
  portfolio: [
    {
      ...documents,
      id: 'p1',
      title: 'Credenza',
      date: '2023-02',
      description: 'In noce.',
      image_asset_id: '',
      image_url: '',
    },
  ],
};

/**
 * The company's counterpart of the members left out for the worker.
 */
type UnsavedOfCompany = 'contact_info' | 'social_links' | 'profile_layout';
/**
 * Has the id, name and alias of the other party in `chat`, so both can stand for one company.
 */
export const company: Whole<Omit<PublicCompany, UnsavedOfCompany>> = {
  id: 'e1',
  name: 'Edilnord',
  alias: 'edilnord',
  lifecycle_state: 'active',
  description: 'Case in legno.',
  culture_description: 'Si impara facendo.',
  industry: 'green_energy',
  city: 'Cuneo',
  employee_count: '40',
  website: 'https://edilnord.test',
  logo_url: '',
  logo_asset_id: '',
  cover_image_url: '',
  cover_asset_id: '',
  is_verified: true,
  verification_badge_status: 'active',
  accepts_spontaneous_applications: true,
  accepts_collaboration_proposals: true,
};

/**
 * Has no Whole type, so a new member of the hub's copy is not demanded here by the compiler. It
 * belongs to the worker `g1`, and its one section is readable.
 */
export const jobsOfHub = {
  context_type: 'worker',
  context_id: 'g1',
  opportunity_scope: 'career',
  jobs: [jobFixture()],
  sections: { jobs: { can_read: true } },
};
