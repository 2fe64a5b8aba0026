/*
 * Places the inbox and one conversation side by side from the md breakpoint up, and lets just one
 * of them be seen below it. Both panes are rendered at every width and CSS hides one, so the list
 * stays mounted while a conversation is open on a phone.
 */
import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { CompanyIcon, JobsIcon, MessagesIcon, PersonIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ConversationInbox, type ConversationInboxProps } from './ConversationInbox.tsx';

interface ConversationListLayoutProps {
  listProps: ConversationInboxProps;
  /**
   * Decides which pane a narrow screen shows, and whether the right pane holds children or the
   * placeholder. Children passed while this is false are not rendered.
   */
  showConversation: boolean;
  /** The open conversation. */
  children?: ReactNode;
}

/** The list, and beside it, on wide screens, the open conversation. */
export function ConversationListLayout(props: ConversationListLayoutProps) {
  const { listProps, showConversation, children } = props;
  return (
    <div className="flex h-full min-h-0 overflow-hidden border-line md:rounded-lg md:border md:bg-surface">
      <div
        className={cx(
          'min-h-0 w-full border-line md:w-97.5 md:shrink-0 md:border-r lg:w-105',
          // On a phone the rows lie on the page itself.
          'max-md:[--color-surface:var(--color-page)]',
          showConversation && 'max-md:hidden',
        )}
      >
        <ConversationInbox {...listProps} />
      </div>
      <div className={cx('min-w-0 grow', !showConversation && 'max-md:hidden')}>
        {showConversation ? children : <ConversationEmptyPane />}
      </div>
    </div>
  );
}

/**
 * Fills the right pane while no conversation is shown; its wrapper hides it below md. The chips
 * get no handler and act as plain labels.
 */
function ConversationEmptyPane() {
  return (
    <div className="grid h-full place-items-center">
      <Empty
        icon={MessagesIcon}
        title="Le conversazioni di Vesk"
        text="Seleziona una conversazione. Messaggi, candidature e opportunità restano collegati al tuo profilo attivo."
        action={
          <div className="flex flex-wrap justify-center gap-2">
            <Chip icon={PersonIcon}>Lavoratori</Chip>
            <Chip icon={CompanyIcon}>Aziende</Chip>
            <Chip icon={JobsIcon}>Opportunità</Chip>
          </div>
        }
      />
    </div>
  );
}
