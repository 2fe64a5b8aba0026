/*
 * Offers the commands for the story on screen: delete where it can be edited, otherwise hide,
 * block and report. All four run through `entry`, which locks the menu meanwhile and turns an
 * error into a short notice below it. Hide, block and report wait for the backend before they move
 * on, leave or close. Delete works the other way round: it takes the story out of the lists and
 * leaves the viewer first, and puts it back if the call fails.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { cx } from '#ui/cx.ts';
import { BlockIcon, CloseIcon, DeleteIcon, HideIcon, MoreIcon, ReportIcon } from '#ui/icons.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Menu, MenuItem, MenuSeparator } from '#ui/overlays/Menu.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import type { Story } from '../adapter/content.records.ts';
import { blockQuestion } from '../lists/blockQuestion.records.ts';
import { cachedRows } from '../lists/cachedRows.controller.ts';
import { useRereadAfterBlock } from '../lists/useRereadAfterBlock.ts';
import { ViewerButton } from '../presentation/ViewerPanel.tsx';
import { useContentRuntime } from '../runtime/useEphemeralRuntime.ts';

interface StoryActionsMenuProps {
  story: Story;
  open: boolean;
  onOpenChange(open: boolean): void;
  /** On to the next story. */
  onSkip(): void;
  /** Out of the viewer. */
  onLeave(): void;
}

const noticeMs = 2200;

export function StoryActionsMenu(props: StoryActionsMenuProps) {
  const { story, open, onOpenChange, onSkip, onLeave } = props;
  const runtime = useContentRuntime();
  const service = runtime.storyUiService;
  const lists = cachedRows(useQueryClient(), runtime, 'story');
  // The hooks all stand above the return for those who cannot create, because React needs the same
  // ones at each render.
  const rereadAfterBlock = useRereadAfterBlock();
  const [pending, setPending] = useState(false);
  // An object, not a bare string: the same text set again is then a new state, and its time starts
  // over.
  const [notice, setNotice] = useState<{ text: string } | null>(null);
  useEffect(() => {
    if (!notice) return undefined;
    const timer = setTimeout(() => setNotice(null), noticeMs);
    // Without this a notice set 2000 ms after another would be wiped by the older timer after only
    // 200.
    return () => clearTimeout(timer);
  }, [notice]);
  // Fixed at render, so a command under way keeps to the story it was begun on, even if the viewer
  // moves to another.
  const storyId = story.id;
  // Whoever only reads for a company would find nothing but refusals.
  if (!runtime.canCreate) return null;

  async function deleteStory(): Promise<void> {
    const title = 'Vuoi eliminare questa story?';
    // A refusal here ends the command normally: the menu stays open and is unlocked again.
    if (!(await confirm({ title, confirm: 'Elimina story', tone: 'red' }))) return;
    const undo = lists.remove(storyId);
    onOpenChange(false);
    onLeave();
    try {
      await service.delete({ storyId });
      // A read that was under way may have brought it back.
      lists.remove(storyId);
    } catch (error) {
      console.warn('deleteStory failed:', error);
      // The error stops here and does not reach `entry`, whose notice would belong to a viewer
      // already left; the toast does not depend on it.
      undo();
      toast.error('Impossibile eliminare la story.');
    }
    // Also after a failure: the story may be gone, and only its answer lost.
    lists.reread();
  }

  async function markStoryNotInterested(): Promise<void> {
    // If this throws, neither the re-read nor the skip happens, and the story stays on screen with
    // the notice.
    await service.markNotInterested({ storyId });
    lists.reread();
    onSkip();
  }

  async function blockStoryAuthor(): Promise<void> {
    if (!(await confirm(blockQuestion))) return;
    await service.blockAuthor({ storyId });
    rereadAfterBlock();
    onOpenChange(false);
    onLeave();
  }

  async function reportStory(): Promise<void> {
    const { already_reported } = await service.report({ storyId, reason: 'generic' });
    // With the menu closed, the notice takes its place close under the button. A story reported
    // before also counts as success and differs only in the text.
    onOpenChange(false);
    setNotice({ text: already_reported ? 'Segnalazione già inviata.' : 'Segnalazione inviata.' });
  }

  /** The menu stays open, and the story paused, until the command has succeeded. */
  const entry = (command: () => Promise<void>, failure = 'Azione non riuscita') => ({
    disabled: pending,
    async onSelect(event: Event) {
      // Keeps the menu from closing by itself on a choice, as it does for Annulla, which has no
      // handler.
      event.preventDefault();
      setPending(true);
      try {
        await command();
      } catch (error) {
        console.warn('Story action failed:', error);
        setNotice({ text: failure });
      } finally {
        // Runs after success, failure and a declined question alike; otherwise the entries would
        // stay disabled.
        setPending(false);
      }
    },
  });

  // While a command is pending the menu's own wish to close is ignored. The commands call
  // `onOpenChange` directly, so this does not hold them back.
  return (
    <>
      <Menu
        open={open}
        onOpenChange={(next) => !pending && onOpenChange(next)}
        trigger={<ViewerButton icon={MoreIcon} label="Apri menu story" />}
      >
        {story.can_edit ? (
          <MenuItem icon={DeleteIcon} tone="red" {...entry(deleteStory)}>
            Elimina story
          </MenuItem>
        ) : (
          <>
            <MenuItem icon={HideIcon} {...entry(markStoryNotInterested)}>
              Non mi interessa
            </MenuItem>
            <MenuItem icon={BlockIcon} {...entry(blockStoryAuthor)}>
              Blocca autore
            </MenuItem>
            <MenuItem
              icon={ReportIcon}
              tone="red"
              {...entry(reportStory, 'Impossibile inviare la segnalazione.')}
            >
              Segnala story
            </MenuItem>
          </>
        )}
        <MenuSeparator />
        <MenuItem icon={CloseIcon} disabled={pending} className="text-muted">
          Annulla
        </MenuItem>
      </Menu>
      <p
        aria-live="polite"
        // Below the menu while that stays open.
        className={cx(
          'absolute inset-x-0 top-full mx-auto w-fit max-w-[82%] rounded-full bg-black/75 px-4 py-2 text-center font-semibold empty:p-0',
          open ? 'mt-56' : 'mt-3',
        )}
      >
        {notice?.text}
      </p>
    </>
  );
}
