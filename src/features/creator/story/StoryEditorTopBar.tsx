/*
 * Offers the way back, the four tools and the step to publishing. The bar keeps no state: a tool
 * is marked as used by looking at the story, and a click asks the editor to open the text editor
 * or a panel. Until there is media, as while a draft is still loading, only the way back is shown.
 */
import { ViewerButton } from '#features/ephemeral/presentation/ViewerPanel.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import {
  BackIcon,
  EffectIcon,
  EmojiIcon,
  type Icon,
  MusicIcon,
  NextIcon,
  TextIcon,
} from '#ui/icons.ts';
import { useLayer } from '#ui/overlays/layers.ts';
import type { StoryEditor, StoryEditorState } from './storyEditor.controller.ts';

interface CreatorToolButtonProps {
  icon: Icon;
  /**
   * Serves as the button's label and as its tooltip.
   */
  label: string;
  /** The story has something of this tool. */
  active: boolean;
  onClick(): void;
}

/**
 * `active` is taken out first, so that the rest can be passed on to `ViewerButton`, whose props do
 * not include it. It shows in two ways, by colour and by a dot, so that it does not depend on the
 * colour alone.
 */
function CreatorToolButton({ active, ...button }: CreatorToolButtonProps) {
  return (
    <span className="relative">
      <ViewerButton
        {...button}
        title={button.label}
        className={active ? 'bg-black/75 text-accent' : ''}
      />
      {active && <span className="absolute top-0.5 right-0.5 size-2.5 rounded-full bg-accent" />}
    </span>
  );
}

interface StoryEditorTopBarProps {
  story: StoryEditorState;
  editor: StoryEditor;
  /**
   * Called by the button and by the layer registered below, so both ways back do the same.
   */
  onBack(): void;
}

export function StoryEditorTopBar({ story, editor, onBack }: StoryEditorTopBarProps) {
  // Before the text editor's own, which lies over it.
  useLayer(true, onBack);
  // Texts and stickers share one list and differ only in `type`. With a single sticker in it,
  // "Sticker" is marked and "Testo" is not. Music and filters are no overlays and are judged by
  // their own fields, where null and 'none' mean unused.
  const has = (type: string) => story.overlays.some((overlay) => overlay.type === type);
  return (
    <div className="ql-creator-top">
      <ViewerButton icon={BackIcon} label="Indietro" onClick={onBack} />
      {story.media && (
        <>
          <div className="flex gap-1.5">
            <CreatorToolButton
              icon={TextIcon}
              label="Testo"
              active={has('text')}
              onClick={editor.openTextEditor}
            />
            <CreatorToolButton
              icon={EmojiIcon}
              label="Sticker"
              active={has('sticker')}
              onClick={() => editor.showPanel('stickers')}
            />
            <CreatorToolButton
              icon={MusicIcon}
              label="Musica"
              active={story.audio.track_id !== null}
              onClick={() => editor.showPanel('music')}
            />
            <CreatorToolButton
              icon={EffectIcon}
              label="Filtri"
              active={story.selectedFilter !== 'none'}
              onClick={() => editor.showPanel('filters')}
            />
          </div>
          <IconButton
            icon={NextIcon}
            label="Avanti"
            variant="filled"
            className="pointer-events-auto"
            onClick={() => editor.showPanel('publish')}
          />
        </>
      )}
    </div>
  );
}
