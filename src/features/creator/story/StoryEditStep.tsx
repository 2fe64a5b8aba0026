/*
 * Puts the editing screen together from the stage, the top bar and the tools that open over them.
 * It changes nothing itself: the story state decides what is visible, and each change goes back to
 * the editor controller, whose new state comes down as props. One panel or the text editor can
 * take the screen, and most of the derived flags exist to keep the other controls out of its way.
 * The music plays from here, not from the stage.
 */
import { useRef } from 'react';
import { findStoryTrack } from '#features/ephemeral/presentation/storyMusic.records.ts';
import { MediaWaiting } from '#features/ephemeral/presentation/ViewerPanel.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { StoryMusicPicker } from '../music/StoryMusicPicker.tsx';
import { StoryMusicVolume } from '../music/StoryMusicVolume.tsx';
import { useClip } from '../music/useClip.ts';
import { type StageMediaElement, StoryFilterPanel } from '../stage/StoryFilterPanel.tsx';
import { StoryStage } from '../stage/StoryStage.tsx';
import { StoryTextEditor } from '../stage/StoryTextEditor.tsx';
import { TextSizeSlider } from '../stage/TextSizeSlider.tsx';
import { StickerPicker } from '../stickers/StickerPicker.tsx';
import type { StoryEditor, StoryEditorState } from './storyEditor.controller.ts';
import { StoryEditorTopBar } from './StoryEditorTopBar.tsx';

interface StoryEditStepProps {
  story: StoryEditorState;
  editor: StoryEditor;
  foreground: boolean;
  isPublishing: boolean;
  onBack(): void;
}

/** The stage and every tool over it. */
export function StoryEditStep(props: StoryEditStepProps) {
  const { story, editor, foreground, isPublishing, onBack } = props;
  const { media, mode, panel, audio, overlays, selectedId, editingId, bin } = story;
  // Filled by the stage and read by the filter panel, which takes the same media element as its
  // source.
  const mediaRef = useRef<StageMediaElement>(null);
  const texts = overlays.filter((overlay) => overlay.type === 'text');
  // Undefined if `editingId` is null or belongs to an overlay that is not a text, and the text
  // editor then stays closed.
  const editingText = texts.find(({ id }) => id === editingId);
  // True only when nothing lies over the stage and no overlay is being dragged towards the bin.
  // The sliders at the edge depend on it.
  const isStageFree = !panel && !editingText && !isPublishing && bin === 'hidden';
  // The size slider needs a selected text; a selected sticker gives undefined here, since only
  // texts are searched.
  const sizedText = isStageFree && texts.find(({ id }) => id === selectedId);
  const closePanel = () => editor.showPanel(null);

  const track = findStoryTrack(audio.track_id);
  // The music picker gets silence from this player while it is open, and so does the publication.
  // During capture there is no music either, though this component stays mounted.
  const playsMusic = mode === 'edit' && panel !== 'music' && !isPublishing;
  // Without a url there is nothing to play. The hook is called in any case, as hooks have to run
  // in the same order at each render.
  useClip({ ...audio, kind: 'loop', url: playsMusic ? track?.url : undefined });

  // Must stay below the hooks: returning before them in one mode and not in the other would break
  // React's hook order.
  if (mode === 'capture') return null;
  // The text being edited is filtered out of the stage's overlays, or it would be seen twice, on
  // the stage and in the editor. `inert` meanwhile keeps focus and clicks away from all that lies
  // beneath. The stage's key is the media url, so another photo or video starts with a fresh
  // stage.
  return (
    <>
      <div inert={Boolean(editingText)} className="absolute inset-0">
        {media ? (
          <StoryStage
            key={media.url}
            {...{ media, mediaRef, selectedId, bin }}
            filterId={story.selectedFilter}
            scale={story.mediaTransform.scale}
            caption={story.choices.caption}
            overlays={overlays.filter(({ id }) => id !== editingId)}
            playing={foreground && !isPublishing}
            actions={editor}
            onMediaError={() => {
              // A file that cannot be read leaves nothing to edit, so the person is told and taken
              // back to the camera. This path goes straight to the editor and not through
              // `onBack`.
              toast.error('Impossibile leggere questo file');
              editor.discardAndBackToCamera();
            }}
          />
        ) : (
          <MediaWaiting />
        )}
        {/* Out of sight, not gone: the focus returns to the button that opened what lies over it. */}
        <div className={isPublishing || editingText ? 'invisible' : undefined}>
          <StoryEditorTopBar {...{ story, editor, onBack }} />
        </div>
        {sizedText && (
          <TextSizeSlider
            value={sizedText.size}
            onChange={(size) => editor.updateOverlay(sizedText.id, { size })}
          />
        )}
        <StoryMusicVolume
          // Both sliders have their place at the right edge.
          visible={track !== null && isStageFree && !sizedText}
          volume={audio.volume}
          onChange={(volume) => editor.changeAudio({ volume })}
        />
      </div>
      {editingText && (
        <StoryTextEditor
          key={editingText.id}
          text={editingText}
          onChange={(change) => editor.updateOverlay(editingText.id, change)}
          onConfirm={editor.confirmTextEdit}
        />
      )}
      <StickerPicker
        open={panel === 'stickers'}
        onSelectSticker={editor.addSticker}
        onClose={closePanel}
      />
      {panel === 'filters' && (
        <StoryFilterPanel
          source={mediaRef}
          selectedFilter={story.selectedFilter}
          onSelectFilter={editor.setSelectedFilter}
          onClose={closePanel}
        />
      )}
      {panel === 'music' && (
        <StoryMusicPicker audio={audio} onChange={editor.changeAudio} onClose={closePanel} />
      )}
    </>
  );
}
