/*
 * Renders live components and the saved view of the same fixture rows, and compares the texts that
 * each puts into the document. Each case pairs a live tree with the snapshot built from its rows;
 * the snapshot goes through JSON and then to the view that `loadCachedView` gives for its domain.
 * Both trees pass through `saidBy`, which turns a page into a set of texts. What only the live
 * page says must be exactly the case's `later` list. The check goes one way: what the copy says
 * beyond the live page is not reported.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, it } from 'vitest';
import { loadCachedView } from '#app/boot/cachedViews.ts';
import { authState } from '#core/identity/auth.fixtures.ts';
import { AuthContext } from '#core/identity/auth.ts';
import { workerActiveContext } from '#core/identity/identity.ts';
import { UserContext, type UserContextValue } from '#core/identity/userContext.ts';
import { fakeScreen } from '#core/page/onScreen.fixtures.ts';
import { ConversationListLayout } from '#features/chat/inbox/ConversationListLayout.tsx';
import { buildMessagesSnapshot } from '#features/chat/sync/savedMessages.records.ts';
import { CompanyProfileSections } from '#features/company-profile/sections/CompanyProfileSections.tsx';
import { JobCard } from '#features/jobs/cards/JobCard.tsx';
import { buildHubSnapshot, buildWorkFrame } from '#features/jobs/hub/savedHub.records.ts';
import { PostCard } from '#features/posts/card/PostCard.tsx';
import { buildOwnerProfileSnapshot } from '#features/profile/cached/savedProfile.records.ts';
import { CompanyProfileHero } from '#features/company-profile/hero/CompanyProfileHero.tsx';
import { WorkerProfileHero } from '#features/worker-profile/hero/WorkerProfileHero.tsx';
import { ProfileCvSections } from '#features/worker-profile/sections/ProfileCvSections.tsx';
import { buildHomeSnapshot } from '../snapshots/homeSnapshot.ts';
import type { ScreenSnapshot } from '../snapshots/screens.records.ts';
import { homeCopy, workerScope } from './presentation.fixtures.ts';
import {
  chat,
  company,
  jobsOfHub,
  posts,
  votes,
  workerCv,
  workerOfCv,
} from './savedPages.fixtures.ts';

const ignore = () => {};
/**
 * The same context that `reader` acts in, worker g1, so that the live pages and Home's snapshot
 * are seen from one side.
 */
const scope = { context_type: 'worker', context_id: 'g1' } as const;
/** Signed in: what strangers are not shown either would be missing from the copy unnoticed. */
const reader = {
  user: { id: 'giulia' },
  activeContext: {
    ...workerActiveContext('giulia', { id: 'g1', full_name: 'Giulia Ferrero' }, 'owner'),
    isReady: true,
  },
} as UserContextValue;

/**
 * `domain` names the test and also picks the view, so it must be one that `loadCachedView` knows.
 * `later` is compared as it stands, so it has to be sorted and free of duplicates.
 */
interface Case {
  domain: string;
  live: ReactNode;
  copy: ScreenSnapshot | null;
  /** What only the live page says, and the copy is not meant to. */
  later: string[];
}

/** Of these nothing rests on the device. */
const unsavedSections = {
  career_goals: false,
  certifications: false,
  contact_info: false,
  social_links: false,
};

const cases: Case[] = [
  {
    domain: 'home',
    live: posts.map((post) => <PostCard key={post.id} post={post} currentUser={reader.user} />),
    copy: buildHomeSnapshot(posts, scope, { frame: homeCopy().frame! }),
    later: [
      '3 voti',
      '33',
      '67',
      'Post di Edilnord',
      'Post di Giulia Ferrero',
      'Post di Sara Conti',
      'Preparazione delle immagini',
      'Puoi cambiare scelta',
    ],
  },
  {
    domain: 'messages',
    live: (
      <ConversationListLayout
        showConversation={false}
        listProps={{
          conversations: [chat],
          activeIdentity: scope,
          activeFilter: 'all',
          setActiveFilter: ignore,
          status: 'ready',
          searchQuery: null,
          setSearchQuery: ignore,
          onSelect: ignore,
          onAction: ignore,
        }}
      />
    ),
    copy: buildMessagesSnapshot({ inventory_complete: true, conversations: [chat] }),
    later: ['Edilnord ha una storia attiva', 'Profilo verificato', 'Scollegato'],
  },
  {
    domain: 'profile-preview-owner',
    live: (
      <>
        <WorkerProfileHero profile={workerOfCv} unknownCounts experienceCount={1} />
        <ProfileCvSections
          profile={workerOfCv}
          sections={workerCv}
          sectionAccess={unsavedSections}
        />
      </>
    ),
    copy: buildOwnerProfileSnapshot('worker', { profile: workerOfCv, sections: workerCv }),
    later: ['92', 'Biella', 'Torino', 'Voto:'],
  },
  {
    domain: 'profile-owner',
    live: (
      <>
        <CompanyProfileHero company={company} />
        <CompanyProfileSections company={company} sectionAccess={unsavedSections} />
      </>
    ),
    copy: buildOwnerProfileSnapshot('company', { company }),
    later: ['40 dipendenti', 'Azienda verificata', 'Cuneo'],
  },
  {
    domain: 'work',
    live: jobsOfHub.jobs.map((job) => <JobCard key={job.id} job={job} />),
    copy: buildHubSnapshot('work', jobsOfHub, {
      frame: buildWorkFrame(['opportunities'], jobsOfHub),
    }),
    later: [
      '24 ore/settimana',
      '5 mar',
      'Aperto',
      'Condizioni dell’opportunità',
      'MEDIA',
      'Tempo indeterminato',
      'Tempo parziale',
      '€1.050 /mese',
    ],
  },
];

beforeEach(fakeScreen);

/** All that a page says, in words or to those who hear it, but not what can be done on it. */
function saidBy(page: ReactNode): Set<string> {
  // A new client for each call: nothing cached while the live page was rendered can help out the
  // copy.
  const queries = new QueryClient();
  // Query defaults match by key prefix, so every query whose key begins with 'post-poll' has the
  // votes at its first render, without waiting for a fetch.
  queries.setQueryDefaults(['post-poll'], { initialData: votes });
  const { container, unmount } = render(
    <MemoryRouter>
      <QueryClientProvider client={queries}>
        <UserContext value={reader}>
          <AuthContext value={authState()}>{page}</AuthContext>
        </UserContext>
      </QueryClientProvider>
    </MemoryRouter>,
  );
  const said = new Set<string>();
  const walker = document.createTreeWalker(container);
  for (let node: Node | null = walker.root; node; node = walker.nextNode()) {
    // This skips the button's own aria-label only. The walker still goes down into it, so text
    // written inside a button is counted.
    if (node instanceof HTMLButtonElement) continue;
    const text = node instanceof Element ? node.getAttribute('aria-label') : node.nodeValue;
    // Joined texts are compared piece by piece: 'Torino · 5 mar' gives 'Torino' and '5 mar', so
    // the copy may arrange them differently. An element without a label gives null, and adds
    // nothing.
    for (const part of text?.split(' · ') ?? []) {
      // A piece needs at least one letter or digit; lone punctuation or blanks are dropped.
      if (/[\p{L}\d]/u.test(part)) said.add(part.trim());
    }
  }
  unmount();
  return said;
}

it.each(cases)('the saved page says what the live one does: $domain', async (given) => {
  const View = await loadCachedView(given.domain);
  // The copy is drawn from what survives JSON, as it would after being stored: undefined fields
  // are gone and a Date has become a string.
  const page = JSON.parse(JSON.stringify(given.copy)) as ScreenSnapshot;
  const saved = {
    page,
    scope: workerScope,
    request: { domain: given.domain, key: 'main' },
    images: new Map<string, string>(),
    View,
    expiresAt: Infinity,
    ownImagesReady: false,
    // With no picture here and an empty `images` map, the copy has to say everything without its
    // pictures.
    peekImage: () => null,
    dispose: ignore,
  };
  const inCopy = saidBy(<View saved={saved} displayName="Giulia" />);
  // Whole pieces must match: a copy that says '24 ore' would still leave '24 ore/settimana'
  // missing.
  const missing = [...saidBy(given.live)].filter((text) => !inCopy.has(text));
  // `toSorted` goes by character code, hence '3 voti' before '33', and '€1.050 /mese' after 'Tempo
  // parziale'. Equality works both ways: a text that the copy begins to say must also leave
  // `later`.
  expect(missing.toSorted(), 'save it in the row, or name it in `later`').toEqual(given.later);
});
