/*
 * Runs the whole Flash Reel page, from picking or filming a video to the dialog after publication.
 * useReelVideo supplies the video and the camera, useReelPublishing the publishing state, and the
 * typed fields live here. That state decides what is locked, what the button says and which
 * question is asked on leaving. A reel that failed to send after its author had left is taken up
 * again on opening, with its video and fields.
 */
import { Suspense, useEffect, useState } from 'react';
import { isTooLong } from '#core/data/textLength.ts';
import { amountFault } from '#core/display/amounts.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import type { ContentRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.controller.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { useUnsavedPage } from '#ui/forms/useUnsavedGuard.ts';
import { CheckIcon, CloseIcon, ImageIcon, VideoIcon } from '#ui/icons.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { CreationUnavailable } from '../entry/CreationUnavailable.tsx';
import { useCreatorExit } from '../entry/useCreatorExit.ts';
import { ReelCameraScreen } from './ReelCameraScreen.tsx';
import {
  defaultPrice,
  longestReelTitle,
  reelAuthorCard,
  type ReelFields,
  reelPreviewRecord,
  untitledReel,
} from './reelForm.records.ts';
import { ReelForm } from './ReelForm.tsx';
import { ReelPreviewCard, ReelStatusLine } from './ReelPreviewCard.tsx';
import { ReelPublishedDialog } from './ReelPublishedDialog.tsx';
import { reelLimits } from './reelVideo.records.ts';
import { leftReels, useReelPublishing } from './useReelPublishing.ts';
import { useReelVideo } from './useReelVideo.ts';

/**
 * Keyed by publishing state, plus in_doubt for an idle reel whose last attempt had no clear
 * outcome. There is no entry for success, as nothing is lost by leaving then.
 */
const leavingQuestions = {
  idle: { title: 'Il Reel non è ancora pubblicato. Vuoi uscire?', confirm: 'Esci' },
  in_doubt: {
    title: 'Non sappiamo se il Reel è stato pubblicato. Vuoi uscire?',
    text: 'Con “Pubblica” lo scopri, senza pubblicarlo due volte.',
    confirm: 'Esci',
    cancel: 'Resta qui',
  },
  uploading_video: {
    title: 'Stiamo pubblicando il Reel. Vuoi uscire?',
    text: 'La pubblicazione continua, e ti diciamo com’è andata.',
    confirm: 'Esci',
    cancel: 'Resta qui',
    tone: 'sky',
  },
} as const;
/**
 * Needs a label for every publishing state, because the button looks its text up by state.
 */
const publishLabels = { idle: 'Pubblica', uploading_video: 'Upload...', success: 'OK' };

/**
 * A missing right to publish comes before anything else. Otherwise a hint appears when exactly one
 * of video and title is there: with both nothing is lacking, and with neither the page has just
 * been opened.
 */
function publishHint(canCreate: boolean, hasVideo: boolean, hasTitle: boolean): string | null {
  if (!canCreate) return 'Il ruolo attuale non consente di pubblicare. Il Reel resta qui.';
  if (hasVideo === hasTitle) return null;
  return hasTitle ? 'Per pubblicare serve un video.' : 'Per pubblicare scrivi un titolo.';
}

/** Film or choose a short video, give it a title and a price, publish it. */
export function FlashReelCreator({ runtime }: { runtime: ContentRuntime }) {
  const exit = useCreatorExit();
  const author = reelAuthorCard(useUserContext(), runtime.binding.scope);
  const { creator, canCreate } = runtime;
  // Looked up once and kept in state, because taking the reel up below removes it from leftReels
  // and a later lookup would no longer find it.
  const [left] = useState(() => leftReels.latest(creator));
  // Closes the waiting offer, so that the reel cannot be sent from there and from here. This
  // changes shared state and so belongs in an effect, not in render. Matching by identity leaves
  // other waiting reels on offer.
  useEffect(() => void leftReels.takeUp(creator, (reel) => reel === left), [creator, left]);
  // Later spreads win: what was typed into a reel left behind replaces the default price and the
  // empty fields.
  const [fields, setFields] = useState<ReelFields>({
    ...untitledReel,
    ...defaultPrice(author),
    ...left?.fields,
  });
  const change = (changed: Partial<ReelFields>) => setFields((now) => ({ ...now, ...changed }));
  // When the author's hourly rate changes, the default price is worked out again and replaces the
  // one in the form; the title stays.
  useOnChange(author.hourlyRate, () => change(defaultPrice(author)));
  const [isPreviewOpen, setPreviewOpen] = useState(false);
  const { video, stage, libraryInput, captureInput, ...source } = useReelVideo(
    runtime,
    left?.video,
  );
  const { state, ...publishing } = useReelPublishing(runtime);
  // Covers both the upload and the success after it, so the form cannot drift from what was sent
  // until a reset.
  const isLocked = state !== 'idle';
  const hasTitle = fields.title.trim() !== '';
  // amountFault returns undefined for an acceptable price, so any other result blocks publication.
  const isRefused =
    isTooLong(fields.title, longestReelTitle) || amountFault(fields.priceText) !== undefined;
  // A non-null stage means that a video is still being worked on, and publishing waits for it even
  // if an earlier video is there.
  const canPublish =
    canCreate && video && stage === null && hasTitle && !isRefused && state !== 'success';
  // Nothing but this screen has the video that was filmed.
  const hasFilm = video !== null || stage !== null || source.cameraState.hasFilm;
  // Doubt belongs to the file, not to the page: choosing another video asks about that one
  // instead.
  const isInDoubt = state === 'idle' && video && creator.isReelInDoubt(video.file);
  // An idle reel in doubt gets the in_doubt question instead of the plain one, an upload gets its
  // own, and success gets undefined.
  const question =
    state === 'success' ? undefined : leavingQuestions[isInDoubt ? 'in_doubt' : state];
  // A title alone does not hold the page, since it can be typed again. A video, one in preparation
  // or film still in the camera does.
  const isUnsaved = hasFilm && question !== undefined;
  useUnsavedPage(isUnsaved, question);
  const hint = publishHint(canCreate, video !== null, hasTitle);
  const preview = video && reelPreviewRecord(video.previewUrl, fields, author);
  // The viewer comes from the runtime's media and may be absent, in which case no preview is
  // rendered.
  const Viewer = runtime.media?.FlashReelViewer;

  // Serves both the reset button and the dialog after success. Video, fields, publishing state and
  // preview are cleared together, so that the next reel inherits nothing from the last; fields
  // that untitledReel does not name keep their value.
  function resetReelCreator(): void {
    source.clear();
    change(untitledReel);
    publishing.reset();
    setPreviewOpen(false);
  }

  async function startAgain(): Promise<void> {
    const question = {
      title: 'Vuoi ricominciare da capo?',
      text: 'Il video e quello che hai scritto vengono cancellati.',
      confirm: 'Resetta',
      tone: 'red',
    } as const;
    // With neither video nor title there is nothing worth asking about, so the reset is immediate,
    // even if the price was changed. Otherwise it waits for a yes.
    if ((!video && !hasTitle) || (await confirm(question))) resetReelCreator();
  }

  // A colleague may take the right away in the middle, and give it back.
  if (!canCreate && !isUnsaved) return <CreationUnavailable />;

  return (
    <div className="ql-safe-top ql-safe-bottom min-h-dvh">
      {/* The page is a column; its ground is the whole window. */}
      <div className="fixed inset-0 bg-linear-to-b from-sky-tint to-hub to-45%" />
      <div className="relative mx-auto flex max-w-md flex-col gap-3 px-4 pt-3">
        <h1 className="sr-only">Crea Flash Reel</h1>
        <div className="absolute top-3 right-4">
          <IconButton icon={CloseIcon} label="Chiudi" variant="glass" onClick={exit} />
        </div>
        <ReelPreviewCard
          {...{ video, stage, author, fields }}
          isPlaying={runtime.foreground && !isPreviewOpen && !source.cameraState.isOpen}
          onOpen={() => setPreviewOpen(true)}
        />
        <fieldset disabled={isLocked || stage !== null} className="grid grid-cols-2 gap-3">
          <Button icon={VideoIcon} variant="outline" onClick={source.openReelCamera}>
            Registra
          </Button>
          <Button icon={ImageIcon} variant="outline" onClick={source.openReelGallery}>
            Galleria
          </Button>
        </fieldset>
        <input {...libraryInput} />
        <input {...captureInput} />
        <ReelStatusLine video={video} stage={stage} />
        <ReelForm fields={fields} disabled={isLocked} onChange={change} />
        {video && video.file.size > reelLimits.largeBytes && (
          <p className="text-center text-xs text-muted">
            File alta qualità rilevato • il lancio potrebbe richiedere un minuto
          </p>
        )}
        {hint && <p className="text-center text-xs text-muted">{hint}</p>}
        <div className="grid grid-cols-[1fr_2fr] gap-3">
          <Button disabled={isLocked} onClick={() => void startAgain()}>
            Resetta
          </Button>
          <Button
            variant="filled"
            icon={state === 'success' ? CheckIcon : undefined}
            busy={state === 'uploading_video'}
            disabled={!canPublish}
            onClick={() => publishing.submitReel(video, fields)}
          >
            {publishLabels[state]}
          </Button>
        </div>
      </div>
      {state === 'success' && <ReelPublishedDialog onAnother={resetReelCreator} />}
      {Viewer && preview && (
        <Suspense>
          <Viewer
            open={isPreviewOpen}
            reels={[preview]}
            startId={preview.id}
            onClose={() => setPreviewOpen(false)}
          />
        </Suspense>
      )}
      {source.cameraState.isOpen && (
        <ReelCameraScreen
          {...source.cameraState}
          camera={source.camera}
          onOpenGallery={source.openReelGallery}
        />
      )}
    </div>
  );
}
