/*
 * Exercises drafts of new posts and of edits against a one-slot vault in memory and a mocked
 * workflow. A test builds a world, lets the session or editor observe a ready claim, binds a
 * draft, changes it and publishes it the way a screen would. New posts outlive a restart through
 * the vault, so a second session is started over the same one. Edits outlive it through the shared
 * keptForms registry, which a new editor reads and which some tests empty and restore by hand. The
 * assertions mostly compare snapshots, what the vault still holds and which commands reached the
 * workflow.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { forgetKeptForms, keptForms } from '#core/data/keptForms.ts';
import { workerActiveContext } from '#core/identity/identity.ts';
import { writeAllNow } from '#core/page/soon.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import { idOf } from '#features/posts/adapter/replies.fixtures.ts';
import type { PostDraftVault, StoredPostDraft } from '#storage/drafts/draft.records.ts';
import type { Audience, PublishOptions } from '../workflow/postWorkflow.records.ts';
import type { PostDraftBinding } from './draftBinding.controller.ts';
import { createPostDraftSessions } from './draftSessions.controller.ts';
import { createPostEditorDrafts } from './editorDrafts.controller.ts';

const acting = { context_type: 'worker', context_id: 'w1', expected_account_id: 'me' } as const;
/**
 * Has to agree with the account and context in the acting fields. Tests replace authority_version
 * to play a changed role and context_id to play a move to another context; the two have different
 * effects on a draft.
 */
const scope = {
  ...workerActiveContext('me', { id: 'w1' }, 'owner'),
  authority_version: 'a'.repeat(64),
};
/**
 * A timer fires only after the promise callbacks already queued have run, so awaiting this lets
 * the session's reads of the fake vault finish without a fixed delay.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

/** Like the real one, it neither changes nor deletes a draft whose command is pending. */
function fakeVault() {
  // One slot, whatever key is passed. Handing the same vault to a second start is what makes a
  // restart: the new session has fresh mocks and finds only what was written here.
  let stored: StoredPostDraft | null = null;
  return {
    peek: vi.fn(async () => stored && { requestId: stored.requestId, uncertain: !!stored.command }),
    read: async () => stored,
    write: vi.fn(async (_key: unknown, draft: StoredPostDraft): Promise<boolean> => {
      // Only the text is compared. With 'Ciao' stored beside a command, writing 'Altro' throws,
      // while writing 'Ciao' again passes and may also replace or clear the command.
      if (stored?.command && stored.content !== draft.content) throw new Error('pending');
      stored = draft;
      return true;
    }),
    async markRejected() {
      // With nothing stored the assignment is skipped and the result is false. Otherwise only the
      // command goes: the text stays, and can then be changed or removed without confirmation.
      stored &&= { ...stored, command: null };
      return stored !== null;
    },
    remove: vi.fn<PostDraftVault['remove']>(async (_key, _id, { confirmed } = {}) => {
      if (stored?.command && !confirmed) return false;
      stored = null;
      return true;
    }),
    purgeAccount: async () => {},
  };
}

/**
 * By default create succeeds with post 9, while update resolves to nothing. A test that publishes
 * an edit must therefore give update a result or a failure first.
 */
function world(vault = fakeVault()) {
  const workflow = {
    upload: vi.fn(async () => {}),
    create: vi.fn().mockResolvedValue({ success: true, post: { id: idOf(9) } }),
    update: vi.fn(),
  };
  /** The pictures go ahead of the post itself. */
  const sending =
    (name: 'create' | 'update') =>
    async (command: unknown, { beforeSend }: PublishOptions = {}) => {
      // The order matters to the tests on lost outcomes. A failing upload ends the attempt before
      // beforeSend has run, and a failing beforeSend keeps the command from create or update.
      await workflow.upload();
      await beforeSend?.();
      return workflow[name](command);
    };
  const real = { create: sending('create'), update: sending('update') };
  const continuity = { isCurrent: () => true, isInteractive: () => true };
  const claim = { accountId: 'me', generation: 1, continuity, scope, workflow: real };
  const tools = {
    vault,
    createRequestId: () => crypto.randomUUID(),
    revokeObjectURL: vi.fn(),
    createObjectURL: () => 'blob:kept',
    isForeground: () => true,
  };
  // Binding takes the bare claim, observing takes the claim with a phase. Tests spread either one
  // to change a single part of it.
  return { vault, workflow, claim, tools, ready: { ...claim, phase: 'ready' as const } };
}

async function start(vault = fakeVault()) {
  const made = world(vault);
  const session = createPostDraftSessions(made.tools);
  // The session must know a ready claim before it can be bound, hence the assertion that bind
  // gives a draft. The wait afterwards lets the first look into the vault end, since text is
  // refused while that look has not succeeded.
  session.observe(made.ready);
  const bind = () => session.bind({ ...made.claim, audienceDefault: 'private' })!;
  const draft = bind();
  await settled();
  return { ...made, session, bind, draft };
}

/** As the composer does it. Gives the failure, if any. */
async function publish(draft: PostDraftBinding, change = {}): Promise<unknown> {
  // Read before begin, so the command carries the text and request id as they stood when
  // publishing started. The original decides between update, with the revision it was opened at,
  // and create, with the request id.
  const { content, requestId, open, original } = draft.getSnapshot();
  const view = open ? 'modal' : 'inline';
  const fields = { ...acting, content, privacy: 'private' as const, images: [], ...change };
  draft.begin(view);
  try {
    const { post } = await (original
      ? draft.workflow.update({
          ...fields,
          post_id: original.id,
          expected_revision: original.revision,
        })
      : draft.workflow.create({ ...fields, request_id: requestId! }));
    draft.saved(post);
    return null;
  } catch (error) {
    // Returned rather than thrown, so a test can expect null for success and match the error
    // otherwise. The lease is still given back by end, with the same view that begin received.
    return error;
  } finally {
    draft.end(view);
  }
}

describe('a new post', () => {
  it('whose outcome is unknown is locked, survives a restart and is sent again unchanged', async () => {
    const first = await start();
    first.draft.setContent('Ciao');
    // An error without a status counts as an unknown outcome, unlike the 400 and 413 used further
    // down, which count as refusals. The command may have arrived, so from here on its text is
    // frozen.
    first.workflow.create.mockRejectedValue(createBackendError());
    await publish(first.draft);
    expect(first.draft.setContent('Altro')).toBe(false);
    expect(await publish(first.draft, { content: 'Altro' })).toMatchObject({
      code: 'POST_DRAFT_COMMAND_IMMUTABLE',
    });

    const { draft, workflow, vault } = await start(first.vault);
    expect(draft.getSnapshot()).toMatchObject({ parked: true, uncertain: true });
    expect(await draft.discardParkedDraft()).toBe(false);
    await draft.resumeDraft();
    expect(await publish(draft)).toBeNull();
    // The whole command is compared, request id included. The second session has its own mocks, so
    // its first call is the repetition, built from what the vault gave back.
    expect(workflow.create.mock.calls[0]![0]).toEqual(first.workflow.create.mock.calls[0]![0]);
    expect(draft.getSnapshot()).toMatchObject({
      hasContent: false,
      metadata: { privacy: 'private' },
    });
    expect(await vault.peek()).toBeNull();
  });

  it('stays free as long as only its pictures were sent, also when the application ends', async () => {
    const { draft, workflow, vault } = await start();
    draft.setContent('Con foto');
    workflow.upload.mockRejectedValueOnce(createBackendError(503));
    expect(await publish(draft)).toMatchObject({ status: 503 });
    expect(draft.getSnapshot()).toMatchObject({ uncertain: false, storageError: null });
    expect(draft.setContent('Senza foto')).toBe(true);

    // An upload that never settles stands for an application ended in the middle of it. The
    // publish cannot be awaited, and beforeSend is never reached, so the vault holds the text
    // without a command and the next session finds nothing uncertain.
    workflow.upload.mockReturnValueOnce(new Promise(() => {}));
    void publish(draft);
    await settled();
    const next = await start(vault);
    expect(next.draft.getSnapshot()).toMatchObject({ parked: true, uncertain: false });
    await next.draft.resumeDraft();
    next.workflow.create.mockRejectedValueOnce(createBackendError());
    await publish(next.draft);
    // What left once is still in doubt when a picture fails at the repetition.
    next.workflow.upload.mockRejectedValueOnce(createBackendError(503));
    await publish(next.draft);
    expect(next.draft.getSnapshot()).toMatchObject({ content: 'Senza foto', uncertain: true });
  });

  it('comes back as its draft when the application was ended, unless it was emptied', async () => {
    const first = await start();
    first.draft.setContent('Da fin');
    first.draft.setContent('Da finire');
    await writeAllNow();
    const { draft, vault } = await start(first.vault);
    // A parked draft shows that something is kept but not its text. The content stays empty until
    // resumeDraft fetches it.
    expect(draft.getSnapshot()).toMatchObject({ parked: true, uncertain: false, content: '' });
    await draft.resumeDraft();
    expect(draft.getSnapshot().content).toBe('Da finire');

    const { requestId } = draft.getSnapshot();
    draft.setContent('');
    await writeAllNow();
    expect(await vault.peek()).toBeNull();
    // Under the id of a deleted draft nothing would ever be kept again.
    expect(draft.getSnapshot().requestId).not.toBe(requestId);
  });

  it('that is refused can be corrected and sent under the same request id', async () => {
    const { draft, workflow } = await start();
    const { requestId } = draft.getSnapshot();
    draft.setContent('Ciao');
    workflow.create.mockRejectedValueOnce(createBackendError(400));
    await publish(draft);
    draft.setContent('Corretto');
    expect(await publish(draft)).toBeNull();
    expect(workflow.create.mock.lastCall![0]).toMatchObject({ request_id: requestId });
  });

  it('that is refused after an unknown outcome stays locked, but can be deleted', async () => {
    const { draft, workflow, vault } = await start();
    draft.setContent('Ciao');
    // The order of the two failures is the point. After the unknown outcome the draft is uncertain
    // and not discardable; the 413 then marks it as refused, which allows discarding, but the
    // first attempt may still have arrived, so the text stays locked.
    workflow.create.mockRejectedValueOnce(createBackendError());
    workflow.create.mockRejectedValueOnce(createBackendError(413));
    await publish(draft);
    expect(draft.getSnapshot().discardable).toBe(false);
    await publish(draft);
    expect([draft.canEdit(), draft.requestExit()]).toEqual([false, 'prompt']);
    expect(await draft.resolveExit('discard')).toBe(true);
    expect([draft.canEdit(), await vault.peek()]).toEqual([true, null]);
  });

  it('is published to the end behind a session check, and not for another account', async () => {
    for (const accountId of ['me', 'other']) {
      const { draft, session, claim, ready, bind, vault, workflow } = await start();
      draft.setContent('Ciao');
      const write = vault.write.getMockImplementation()!;
      // The session check begins while the draft is being written, after publishing has started
      // and before create is called. If the check names the same account the post still goes out
      // once; if it names another, create is never reached.
      vault.write.mockImplementationOnce(async (key, stored) => {
        session.observe({ ...claim, accountId, phase: 'checking', scope: undefined });
        return write(key, stored);
      });
      await publish(draft);
      expect(workflow.create).toHaveBeenCalledTimes(accountId === 'me' ? 1 : 0);
      session.observe(ready);
      expect(bind().getSnapshot()).toMatchObject({ hasContent: false });
    }
  });

  it('goes out from a full device, also one that may have kept it after all', async () => {
    const { draft, vault, workflow } = await start();
    draft.setContent('Ciao');
    const write = vault.write.getMockImplementation()!;
    // Stores the draft and then fails, so the session is told that nothing was kept although a
    // copy exists. The post must go out all the same, and the copy must be gone afterwards or it
    // would come back as a parked draft.
    vault.write.mockImplementationOnce(async (key, stored) => {
      await write(key, stored);
      throw new Error('full');
    });
    expect(await publish(draft)).toBeNull();
    expect(workflow.create).toHaveBeenCalledOnce();
    expect(draft.getSnapshot()).toMatchObject({ hasContent: false, parked: false });
    expect(await vault.peek()).toBeNull();
  });

  it('that another tab has sent keeps its text, and becomes a post of its own', async () => {
    const { draft, vault, workflow } = await start();
    draft.setContent('Ciao');
    const { requestId } = draft.getSnapshot();
    // A write that resolves to false, rather than throwing, means that the draft was settled
    // elsewhere. Nothing is sent, the text stays, and the next publish needs a new request id
    // because the old one is used up.
    vault.write.mockResolvedValueOnce(false);
    expect(await publish(draft)).toMatchObject({ code: 'POST_DRAFT_ELSEWHERE' });
    expect(workflow.create).not.toHaveBeenCalled();
    expect(draft.getSnapshot()).toMatchObject({ content: 'Ciao', uncertain: false });
    expect(await publish(draft)).toBeNull();
    expect(workflow.create.mock.lastCall![0].request_id).not.toBe(requestId);
  });

  it('whose stored copy cannot be marked done is parked with its command', async () => {
    const { draft, vault } = await start();
    draft.setContent('Ciao');
    // Create has succeeded by now and only the removal fails. The stored copy still has its
    // command, so the draft is parked as uncertain instead of being shown as finished, and
    // resuming and publishing it again clears it.
    vault.remove.mockRejectedValueOnce(new Error('full'));
    await publish(draft);
    expect(draft.getSnapshot()).toMatchObject({ parked: true, uncertain: true });
    await draft.resumeDraft();
    await publish(draft);
    expect(draft.getSnapshot().hasContent).toBe(false);
  });

  it('waits for a vault that could not be asked, and stays open when it cannot be saved', async () => {
    const vault = fakeVault();
    vault.peek.mockRejectedValueOnce(new Error('locked'));
    const { draft } = await start(vault);
    expect([draft.setContent('Ciao'), draft.retryStoredDraft()]).toEqual([false, true]);
    await settled();
    draft.setContent('Ciao');
    draft.requestExit();
    // When saving on exit fails, the exit stays pending and the text stays in the draft, so
    // closing the dialog cannot lose it.
    vault.write.mockRejectedValueOnce(new Error('full'));
    expect(await draft.resolveExit('save')).toBe(false);
    expect(draft.getSnapshot()).toMatchObject({ exitPending: true, content: 'Ciao', busy: false });
  });

  it('belongs to one screen at a time, outlives another role, and goes with its context', async () => {
    const { draft, bind, session, ready, tools } = await start();
    draft.setImages([{ file: new Blob(['x']), previewUrl: 'blob:1' }]);
    const { epoch } = session.getStatus();
    // Observing an equal claim in a new object must not raise the epoch, since a higher epoch
    // makes screens bind again.
    expect(session.observe({ ...ready }).epoch).toBe(epoch);
    const second = bind();
    expect([draft.getSnapshot().available, draft.setContent('x')]).toEqual([false, false]);
    expect(second.getSnapshot().images).toHaveLength(1);
    // A changed role leaves the second binding usable, with its text and picture. A changed
    // context ends the draft, and its preview URL is then revoked exactly once.
    session.observe({ ...ready, scope: { ...scope, authority_version: 'b'.repeat(64) } });
    expect([second.setContent('x'), second.getSnapshot().images]).toMatchObject([true, [{}]]);
    session.observe({ ...ready, scope: { ...scope, context_id: 'w2' } });
    expect(session.getSelection()).toBeNull();
    expect(tools.revokeObjectURL.mock.calls).toEqual([['blob:1']]);
  });
});

describe('an edit', () => {
  const post = {
    id: idOf(2),
    author_context_type: 'worker',
    author_context_id: 'w1',
    content: 'Prima',
    privacy: 'public',
    revision: 3,
    can_edit: true,
    status: 'approved',
  } as PostRecord;

  function startEditor() {
    const made = world();
    const editor = createPostEditorDrafts(made.tools);
    onTestFinished(editor.clear);
    editor.observe(made.ready);
    const bind = (change = {}, audienceOnly = false) =>
      editor.edit.bind({ ...made.claim, original: { ...post, ...change }, audienceOnly });
    return { ...made, editor, bind };
  }

  it('keeps its text through a conflict, and is not sent again', async () => {
    const { bind, workflow } = startEditor();
    const draft = bind()!;
    draft.setContent('Dopo');
    workflow.update.mockRejectedValue(createBackendError(409));
    await publish(draft);
    expect(draft.getSnapshot()).toMatchObject({
      conflict: true,
      content: 'Dopo',
      uncertain: false,
    });
    expect(await publish(draft)).toMatchObject({ code: 'POST_DRAFT_UPDATE_CONFLICT' });
  });

  it('is found again after a restart, over the post as it is now', () => {
    startEditor().bind()!.setContent('Dopo');
    const kept = keptForms.entries();
    // Plays a restart: the registry is emptied, filled again from the saved entries and read by a
    // new editor. The argument is what has changed in the post in the meantime.
    const reopened = (change = {}) => {
      forgetKeptForms();
      keptForms.restore(kept);
      return startEditor().bind(change)!.getSnapshot();
    };
    expect(reopened()).toMatchObject({ content: 'Dopo', conflict: false });
    forgetKeptForms();
    // Here the draft is bound before the kept forms arrive, and it must still take them over.
    const openedBefore = startEditor().bind()!;
    keptForms.restore(kept);
    expect(openedBefore.getSnapshot().content).toBe('Dopo');
    // The draft was typed over 'Prima'. A post that now says 'Altrove' was changed by somebody
    // else and is a conflict, while one that already says 'Dopo' agrees with the draft and is
    // none.
    expect(reopened({ content: 'Altrove' })).toMatchObject({ content: 'Dopo', conflict: true });
    expect(reopened({ content: 'Dopo' })).toMatchObject({ content: 'Dopo', conflict: false });
  });

  const poll = { question: 'Quale finitura?', options: ['Olio', 'Cera'] };
  const before = { location: 'Torino', external_link: 'https://esempio.it/scale', poll };
  const saved = { content: 'Dopo', location: null, external_link: 'https://esempio.it/prezzi' };
  const chosen = { privacy: 'private', privacyOrigin: 'explicit' } as const;
  const noPoll = { pollQuestion: '', pollOptions: ['', ''], pollConfirmed: false };
  // Whoever comes back has not agreed yet to lose the votes.
  const unasked = { ...noPoll, pollConsent: null };
  const beside = { ...chosen, ...unasked, location: '', externalLink: 'esempio.it/prezzi' };
  // Each row gives the post as it is at reopening and the part of the snapshot that must result.
  // In the last row the post differs from the draft only by a trailing space and the scheme of the
  // link; that counts as already saved, and the post's own spelling is shown.
  it.each<[string, object, object]>([
    ['the post as it was', before, { content: 'Dopo ', metadata: beside, conflict: false }],
    [
      'another audience, which it asks about',
      { ...before, privacy: 'followers' },
      { metadata: { ...beside, privacyOrigin: 'auto' }, conflict: false },
    ],
    ['another place, which it must not undo', { ...before, location: 'Roma' }, { conflict: true }],
    [
      'a poll that was removed elsewhere, too',
      { ...before, poll: null },
      { metadata: beside, conflict: false },
    ],
    [
      'what was saved as the application ended',
      { ...saved, privacy: 'private' },
      { content: 'Dopo', metadata: { externalLink: saved.external_link }, conflict: false },
    ],
  ])('finds what was chosen beside its text, over %s', (_name, now, expected) => {
    const draft = startEditor().bind(before)!;
    draft.setContent('Dopo ');
    draft.setMetadata((metadata) => ({ ...metadata, ...beside, pollConsent: 'these votes' }));
    // The round trip through JSON proves that what is kept for these fields is plain data. Consent
    // to lose the votes was given above and must come back as null.
    const kept = JSON.parse(JSON.stringify(keptForms.entries()));
    forgetKeptForms();
    keptForms.restore(kept);
    expect(startEditor().bind(now)!.getSnapshot()).toMatchObject(expected);
  });

  it('finds the audience that was chosen also once somebody has begun to write again', () => {
    startEditor()
      .bind()!
      .setMetadata((metadata) => ({ ...metadata, ...chosen }));
    const kept = keptForms.entries();
    forgetKeptForms();
    const draft = startEditor().bind()!;
    draft.setContent('Dopo');
    keptForms.restore(kept);
    expect(draft.getSnapshot()).toMatchObject({ content: 'Dopo', metadata: chosen });
  });

  // Each row holds the post's audience, the chosen one and the origin expected on return. Going
  // from private to followers lets more people read, so the choice comes back as 'auto' and is
  // asked about; going from public to followers narrows it and stays 'explicit'.
  it.each<[Audience, Audience, string]>([
    ['private', 'followers', 'auto'],
    ['followers', 'public', 'auto'],
    ['public', 'followers', 'explicit'],
  ])('of a %s post comes back for “%s”, and asks if those are more', (...row) => {
    const [now, privacy, privacyOrigin] = row;
    startEditor()
      .bind({ privacy: now })!
      .setMetadata((metadata) => ({ ...metadata, privacy, privacyOrigin: 'explicit' }));
    // The second time over what was kept with the doubt in it.
    for (const content of ['Dopo', 'Dopo tutto']) {
      const draft = startEditor().bind({ privacy: now })!;
      expect(draft.getSnapshot().metadata).toMatchObject({ privacy, privacyOrigin });
      draft.setContent(content);
    }
  });

  // Here only the text was changed, so no audience is restored. A post written as private that is
  // public by now gets the origin 'auto', because more people would read the edit; from public to
  // followers nothing is asked.
  it.each<[Audience, Audience, string?]>([
    ['private', 'public', 'auto'],
    ['private', 'followers', 'auto'],
    ['public', 'followers'],
    ['public', 'public'],
  ])('changed as a %s post that is %s by now asks if more read it', (privacy, now, origin) => {
    startEditor().bind({ privacy })!.setContent('Dopo');
    const { content, metadata } = startEditor().bind({ privacy: now })!.getSnapshot();
    expect([content, metadata.privacy, metadata.privacyOrigin]).toEqual([
      'Dopo',
      undefined,
      origin,
    ]);
  });

  it('asks for the audience that an older version forgot, but not for one chosen since', () => {
    startEditor().bind()!.setContent('Dopo');
    // The key is taken from a real entry, so the test does not depend on how it is formed. Only
    // the value is then replaced by one without an audience.
    const [[key]] = keptForms.entries() as [[string, object]];
    const older = {
      words: { typed: { content: 'Dopo', mentions: [] }, over: 'Prima' },
      pictures: { typed: [], over: [] },
    };
    // The choice is made before the older entry is restored, so the test shows that restoring does
    // not overwrite an audience picked in the meantime.
    const reopened = (choose = (_draft: PostDraftBinding) => {}) => {
      forgetKeptForms();
      const draft = startEditor().bind()!;
      choose(draft);
      keptForms.restore([[key, older]]);
      return draft.getSnapshot();
    };
    const text = { content: 'Dopo', conflict: false };
    expect(reopened()).toMatchObject({ ...text, metadata: { privacyOrigin: 'auto' } });
    const choose = (draft: PostDraftBinding) => draft.setMetadata((now) => ({ ...now, ...chosen }));
    expect(reopened(choose)).toMatchObject({ ...text, metadata: chosen });
  });

  it('finds its new pictures in their places, and undoes none that were changed elsewhere', () => {
    // The edit puts a new photo first, keeps picture 5 and drops picture 6. Reopened over the same
    // media it returns in that order, the photo with a new preview URL made from its file.
    const media = [5, 6].map((place) => ({ id: idOf(place), order: place }));
    const photo = { id: idOf(7), request_id: idOf(7), file: new Blob(['luce']) };
    startEditor()
      .bind({ media })!
      .setImages(([first]) => [photo, first!]);
    const reopened = (now: object[]) => startEditor().bind({ media: now })!.getSnapshot();
    const { images, conflict } = reopened(media);
    expect(images).toEqual([
      { ...photo, previewUrl: 'blob:kept' },
      { ...media[0], existing: true },
    ]);
    expect(conflict).toBe(false);
    const changed = reopened([...media, { id: idOf(8), order: 2 }]);
    expect(changed).toMatchObject({ images: [photo, media[0]], conflict: true });
    // A save gives them other ids.
    const saved = reopened([{ id: idOf(8), order: 0 }, media[0]!]);
    expect(saved).toMatchObject({ images: [{ id: idOf(8) }, media[0]], conflict: false });
  });

  it.each([2, 8])('keeps its %i published pictures where a new one was lost', (count) => {
    const media = Array.from({ length: count }, (_, order) => ({ id: idOf(order + 10), order }));
    const photo = { id: idOf(7), request_id: idOf(7), file: new Blob(['luce']) };
    // Without a file there is nothing to restore this picture from. It took the place of a
    // published one, so simply leaving it out would lose that one as well.
    const unkept = { id: idOf(9), request_id: idOf(9) };
    startEditor()
      .bind({ media })!
      .setImages((now) => [photo, unkept, ...now.slice(2)]);
    const { images } = startEditor().bind({ media })!.getSnapshot();
    // Published pictures come first and the total stops at eight. With two of them the result is
    // both and then the photo; with eight there is no room left and the photo is dropped.
    expect(images).toMatchObject([...media, photo].slice(0, 8).map(({ id }) => ({ id })));
  });

  // Each row ends the edit in a different way. 'Dopo' means that the text must be found by a new
  // editor; 'Prima' means that it was discarded or saved and must not return.
  it.each<[string, (world: ReturnType<typeof startEditor>) => unknown, string]>([
    [
      'the session ends',
      ({ editor, ready }) => editor.observe({ ...ready, phase: 'retired' }),
      'Dopo',
    ],
    [
      'the role changes',
      ({ editor, ready }) =>
        editor.observe({ ...ready, scope: { ...scope, authority_version: 'b'.repeat(64) } }),
      'Dopo',
    ],
    ['its check is given up', ({ editor }) => editor.closeEdit(editor.getSnapshot()!), 'Dopo'],
    [
      'the audience is changed after a restart',
      () =>
        startEditor()
          .bind({}, true)!
          .setMetadata((now) => ({ ...now, privacy: 'private' })),
      'Dopo',
    ],
    ['it is thrown away', ({ editor }) => editor.discardEdit(editor.getSnapshot()!), 'Prima'],
    ['it is saved', ({ bind }) => publish(bind()!, { content: 'Dopo' }), 'Prima'],
  ])(
    'that is written when %s is found again unless it has served',
    async (_name, happens, expected) => {
      const first = startEditor();
      const receipt = { success: true, post: { ...post, revision: 4 }, already_applied: false };
      first.workflow.update.mockResolvedValue(receipt);
      first.editor.openEdit(post.id);
      first.bind()!.setContent('Dopo');
      await happens(first);
      expect(startEditor().bind()!.getSnapshot()).toMatchObject({ content: expected });
    },
  );

  it('takes the next revision for its own unconfirmed work, and a later one for a conflict', async () => {
    const { bind, workflow } = startEditor();
    workflow.update.mockRejectedValue(createBackendError());
    await publish(bind()!);
    // The edit was sent over revision 3 with an unknown outcome. Revision 4 may be that very edit,
    // so it is no conflict; revision 5 needs a further change by somebody and is one.
    expect(bind({ revision: 4 })!.getSnapshot().conflict).toBe(false);
    expect(bind({ revision: 5 })!.getSnapshot().conflict).toBe(true);
  });

  it('of a repost changes only its audience, and ends with its confirmation', async () => {
    const { bind, workflow, editor } = startEditor();
    const repost = { original_post_id: idOf(3) };
    // A repost has no text of its own to edit, so an ordinary binding is refused and only one for
    // the audience is given.
    expect(bind(repost)).toBeNull();
    const receipt = { success: true, post: { ...post, revision: 4 }, already_applied: false };
    workflow.update.mockResolvedValue(receipt);
    expect(await publish(bind(repost, true)!)).toBeNull();
    expect(editor.edit.getSelection()).toBeNull();
  });

  it('of the audience comes back before any other while its draft is kept', () => {
    const { editor, bind } = startEditor();
    editor.openAudience(post.id);
    bind({}, true);
    const first = editor.getSnapshot()!;
    editor.closeEdit(first, { preserveDraft: true });
    // The array is evaluated from left to right, so the empty snapshot is read before openEdit
    // runs. That call is refused for post 7 and brings the kept audience edit back instead, after
    // which the earlier snapshot is stale and can no longer close it.
    expect([editor.getSnapshot(), editor.openEdit(idOf(7))]).toEqual([null, false]);
    expect(editor.getSnapshot()).toMatchObject({ postId: post.id, resuming: true });
    expect(editor.closeEdit(first)).toBe(false);
  });
});
