import { useEffect, useState } from 'react';
import { isTooLong } from '#core/data/textLength.ts';
import { findStoryTrack } from '#features/ephemeral/presentation/storyMusic.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { AddIcon, CheckIcon, MusicIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { TwoLines } from '../music/StoryMusicPicker.tsx';
import { PublishPreview, PublishProgressRing } from './PublishParts.tsx';
import {
  longestCaption,
  longestHighlightName,
  type StoryComposition,
  storyLifetimes,
  type StoryMedia,
  type StoryPublishChoices,
} from './story.records.ts';
import { type SaveOutcome, tellOutcome } from './storySaving.controller.ts';

interface StoryPublishSheetProps {
  media: StoryMedia;
  story: StoryComposition;
  /** Changes what the story keeps, whatever becomes of this sheet. */
  choose(change: Partial<StoryPublishChoices>): void;
  /** Gives null if there was nothing to save. */
  saveDraft(): Promise<SaveOutcome | null>;
  onSaved(): void;
  onConfirm(): void;
  onCancel(): void;
}

const audiences = [
  ['followers', 'Follower'],
  ['recruiters', 'Recruiter'],
] as const;

/** An upload tells nothing of its progress, so the ring only shows that work goes on. */
function SavingCover() {
  const [percent, setPercent] = useState(0);
  useEffect(() => {
    const ticker = setInterval(() => setPercent((last) => Math.min(85, last + 4)), 120);
    return () => clearInterval(ticker);
  }, []);
  return (
    <div
      role="status"
      className="absolute inset-0 flex flex-col items-center justify-center gap-3 bg-raised/90 font-semibold"
    >
      <PublishProgressRing percent={percent} status="processing" />
      Preparazione storia...
    </div>
  );
}

export function StoryPublishSheet(props: StoryPublishSheetProps) {
  const { media, story, choose, onCancel } = props;
  const { visibility, lifetime, caption, highlight_title: highlightName } = story.choices;
  const [saving, setSaving] = useState(false);
  const track = findStoryTrack(story.audio.track_id);
  const isHighlight = lifetime === 'highlight';
  const isFit =
    !isTooLong(caption, longestCaption) &&
    !(isHighlight && isTooLong(highlightName, longestHighlightName));

  async function saveDraft(): Promise<void> {
    setSaving(true);
    try {
      const outcome = await props.saveDraft();
      if (!outcome) return toast.error('Bozza non salvata');
      tellOutcome(outcome);
      props.onSaved();
    } catch {
      toast.error('Impossibile salvare la bozza');
    } finally {
      setSaving(false);
    }
  }

  const footer = (
    <>
      <Button variant="plain" disabled={saving} onClick={onCancel}>
        Indietro
      </Button>
      <Button disabled={saving || !isFit} onClick={saveDraft}>
        Bozza
      </Button>
      <Button
        variant="filled"
        className="grow"
        disabled={saving || !isFit}
        onClick={() => tellOffline() || props.onConfirm()}
      >
        Pubblica
      </Button>
    </>
  );
  return (
    <Sheet
      title="Pubblica storia"
      description="Controlla gli ultimi dettagli prima di pubblicare"
      editor
      footer={footer}
      onClose={() => saving || onCancel()}
    >
      <div className="space-y-4">
        <div className="flex items-center gap-4 rounded-lg border border-line p-2.5">
          <PublishPreview media={media} filterId={story.selectedFilter} className="w-14" />
          <div className="min-w-0 space-y-2">
            <TwoLines
              title="Anteprima pronta"
              text={media.mediaType === 'video' ? 'Video storia' : 'Foto storia'}
            />
            {track && (
              <div className="flex items-center gap-2">
                <MusicIcon className="shrink-0 text-accent" />
                <TwoLines title={track.title} text={`${track.artist} • ${track.mood}`} />
              </div>
            )}
          </div>
        </div>
        <fieldset className="flex gap-2">
          <legend className="mb-2 font-semibold">Visibile a</legend>
          {audiences.map(([audience, label]) => (
            <Chip
              key={audience}
              icon={visibility[audience] ? CheckIcon : AddIcon}
              selected={visibility[audience]}
              onClick={() =>
                choose({ visibility: { ...visibility, [audience]: !visibility[audience] } })
              }
            >
              {label}
            </Chip>
          ))}
        </fieldset>
        <fieldset className="grid grid-cols-3 gap-2">
          <legend className="mb-2 font-semibold">Durata</legend>
          {storyLifetimes.map(({ key, title, caption: text }) => (
            <button
              key={key}
              type="button"
              aria-pressed={key === lifetime}
              className="ql-press rounded-lg border border-transparent bg-sunken px-3 py-2.5 aria-pressed:border-accent aria-pressed:bg-sky-tint"
              onClick={() => choose({ lifetime: key })}
            >
              <TwoLines title={title} text={text} />
            </button>
          ))}
        </fieldset>
        <TextArea
          label="Didascalia"
          placeholder="Aggiungi una didascalia... #hashtag"
          rows={2}
          maxLength={longestCaption}
          hint={`${caption.length}/${longestCaption} caratteri`}
          value={caption}
          onChange={({ target }) => choose({ caption: target.value })}
        />
        {isHighlight && (
          <Field
            label="Nome vetrina"
            placeholder="Es. Portfolio, lavori, esperienze..."
            maxLength={longestHighlightName}
            value={highlightName}
            onChange={({ target }) => choose({ highlight_title: target.value })}
          />
        )}
      </div>
      {saving && <SavingCover />}
    </Sheet>
  );
}
