/*
 * Shows the music tray of the story editor: the chosen track, the stretch of it to use, and the
 * catalogue to choose from. The choice itself belongs to the parent and changes through onChange,
 * while the track being listened to is local state, so a track can be heard without being chosen.
 * One useClip call serves both kinds of listening, from the list and from the chosen stretch, so
 * starting one preview replaces the other. Tracks are compared by identity, which needs
 * findStoryTrack to return the catalogue's own objects.
 */
import { useState } from 'react';
import {
  findStoryTrack,
  type StoryAudio,
  storyMusicCatalogue,
  type StoryTrack,
} from '#features/ephemeral/presentation/storyMusic.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import { CheckIcon, CloseIcon, MusicIcon, PauseIcon, PlayIcon, TimeIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { EditorTray } from '../stage/EditorTray.tsx';
import { ClipStrip } from './ClipStrip.tsx';
import { latestClipStart } from './storyAudio.records.ts';
import { useClip } from './useClip.ts';

interface StoryMusicPickerProps {
  audio: StoryAudio;
  onChange(change: Partial<StoryAudio>): void;
  onClose(): void;
}

/**
 * Built of spans because it also sits inside a button, where block elements such as div or p are
 * not allowed.
 */
export function TwoLines({ title, text }: { title: string; text: string }) {
  return (
    <span className="block min-w-0 grow text-left">
      <span className="block truncate font-semibold">{title}</span>
      <span className="block text-xs text-muted">{text}</span>
    </span>
  );
}

export function StoryMusicPicker({ audio, onChange, onClose }: StoryMusicPickerProps) {
  const selected = findStoryTrack(audio.track_id);
  // A saved start may lie beyond what the track allows: 200 on a track of "2:16" becomes 121, the
  // last second that leaves room for fifteen.
  const start = selected ? Math.min(audio.start, latestClipStart(selected)) : 0;
  const [previewed, setPreviewed] = useState<StoryTrack | null>(null);
  const [progress, setProgress] = useState(0);
  // True while the chosen track is the one playing. Just then does the preview begin at the chosen
  // start and the strip show progress; any other track is heard from 0.
  const isListening = previewed !== null && previewed === selected;
  // A new start restarts the preview, so letting go of the strip plays the new stretch at once.
  // Choosing a track while it is previewed from the list changes neither its url nor its start of
  // 0, and the sound goes on unbroken.
  useClip({
    kind: 'preview',
    url: previewed?.url,
    start: isListening ? start : 0,
    volume: audio.volume,
    onProgress: setProgress,
    // Also reached when the browser refuses to play, so that the button does not stay on pause
    // over silence.
    onEnd: () => setPreviewed(null),
  });

  function togglePreview(track: StoryTrack): void {
    // Otherwise the strip would show the previous clip's progress until the new one reports its
    // own.
    setProgress(0);
    // The same track again means stop: without a url, useClip disposes of the player.
    setPreviewed(previewed === track ? null : track);
  }
  // Choosing the selected track again keeps its start. For another track the old second means
  // nothing, so it begins at 0.
  const choose = (track: StoryTrack) =>
    onChange({ track_id: track.id, start: track === selected ? audio.start : 0 });
  function remove(): void {
    // Stops whichever preview is playing, even one of a track that was not chosen.
    setPreviewed(null);
    onChange({ track_id: null, start: 0 });
  }

  return (
    <EditorTray title="Musica" subtitle="Scegli la traccia perfetta per la story" onClose={onClose}>
      <div className="space-y-3 overflow-y-auto overscroll-contain px-4">
        <div className="flex min-h-15 items-center gap-3 rounded-lg bg-surface py-2 pr-2 pl-4">
          <MusicIcon className="shrink-0 text-accent" />
          {selected ? (
            <>
              <TwoLines title={selected.title} text={`${selected.artist} • ${selected.mood}`} />
              <IconButton icon={CloseIcon} label="Rimuovi musica" onClick={remove} />
            </>
          ) : (
            <TwoLines title="Nessuna musica" text="La story verrà pubblicata senza traccia audio" />
          )}
        </div>
        {selected && (
          <div className="space-y-3 rounded-lg bg-surface p-3">
            <div className="flex items-center gap-2">
              <Chip tone="sky" icon={TimeIcon} className="shrink-0">
                15s
              </Chip>
              <TwoLines title="Spezzone story" text="Scegli il punto più forte del brano" />
              <Button
                icon={isListening ? PauseIcon : PlayIcon}
                className="shrink-0"
                onClick={() => togglePreview(selected)}
              >
                {isListening ? 'Pausa' : 'Ascolta'}
              </Button>
            </div>
            <ClipStrip
              track={selected}
              start={start}
              progress={isListening ? progress : null}
              onCommit={(second) => onChange({ start: second })}
            />
          </div>
        )}
        <ul className="space-y-2">
          {storyMusicCatalogue.map((track) => (
            <li
              key={track.id}
              className={cx(
                'flex items-center gap-3 rounded-lg border p-2',
                track === selected ? 'border-accent bg-sky-tint' : 'border-line',
              )}
            >
              <IconButton
                variant="soft"
                icon={track === previewed ? PauseIcon : PlayIcon}
                label={track === previewed ? 'Pausa anteprima' : 'Riproduci anteprima'}
                onClick={() => togglePreview(track)}
              />
              <button type="button" className="min-w-0 grow" onClick={() => choose(track)}>
                <TwoLines
                  title={track.title}
                  text={[track.artist, track.mood, track.duration].join(' • ')}
                />
              </button>
              <IconButton
                icon={track === selected ? CheckIcon : MusicIcon}
                label="Seleziona traccia"
                aria-pressed={track === selected}
                onClick={() => choose(track)}
              />
            </li>
          ))}
        </ul>
      </div>
    </EditorTray>
  );
}
