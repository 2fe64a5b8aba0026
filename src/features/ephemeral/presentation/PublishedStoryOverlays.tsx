import type { StoryOverlay } from '../adapter/presentation.records.ts';
import { overlayPlacement, storyTextLook } from './storyText.records.ts';

/** The texts and stickers that the author placed on a story. Presses pass through them. */
export function PublishedStoryOverlays({ overlays }: { overlays: readonly StoryOverlay[] }) {
  if (!overlays.length) return null;
  // As in the editor, where the stickers lie above the texts whatever was added last.
  const { text = [], sticker = [] } = Object.groupBy(overlays, ({ type }) => type);
  return (
    <div className="pointer-events-none absolute inset-0 overflow-hidden">
      {[...text, ...sticker].map((overlay) => (
        <div key={overlay.id} className="ql-ephemeral-overlay" style={overlayPlacement(overlay)}>
          {overlay.type === 'sticker' ? (
            <span className="ql-ephemeral-sticker">{overlay.content || overlay.sticker_id}</span>
          ) : (
            overlay.content.trim() && <p {...storyTextLook(overlay)}>{overlay.content}</p>
          )}
        </div>
      ))}
    </div>
  );
}
