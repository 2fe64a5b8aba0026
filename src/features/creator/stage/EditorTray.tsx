/*
 * Wraps the children in an overlay panel with a handle, a title, a subtitle and a button that
 * closes it. It keeps no state: the parent decides whether the tray is rendered.
 */
import { Dialog } from 'radix-ui';
import type { ReactNode } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { OverlayPanel } from '#ui/overlays/OverlayPanel.tsx';

interface EditorTrayProps {
  title: string;
  subtitle: string;
  /**
   * Reached from both the panel and the button, so it must suit either way out.
   */
  onClose(): void;
  children: ReactNode;
}

/** A sheet at the foot of the stage, which stays in sight above it. */
export function EditorTray({ title, subtitle, onClose, children }: EditorTrayProps) {
  return (
    <OverlayPanel data-swipe-ignore className="ql-creator-tray dark" onClose={onClose}>
      <span className="mx-auto mt-2.5 h-1 w-10 shrink-0 rounded-full bg-field opacity-60" />
      <header className="flex items-center justify-between gap-3 px-4 py-3">
        <div className="min-w-0">
          <Dialog.Title className="text-lg font-semibold">{title}</Dialog.Title>
          <Dialog.Description className="text-muted">{subtitle}</Dialog.Description>
        </div>
        <Button variant="filled" onClick={onClose}>
          Fine
        </Button>
      </header>
      {children}
    </OverlayPanel>
  );
}
