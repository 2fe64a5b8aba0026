import type { CSSProperties, ReactNode } from 'react';
import { useComposerViewport } from '#core/page/viewport.ts';

/** The foot of a conversation, which stays above the phone's keyboard. */
export function ComposerSurface({ children }: { children: ReactNode }) {
  const { keyboardOpen, height, offsetTop } = useComposerViewport();
  // How much of the window a keyboard covers. Where the window shrinks for it instead, nothing.
  const cover = keyboardOpen ? window.innerHeight - height - offsetTop : 0;
  const style = { '--ql-chat-keyboard': `${cover}px` } as CSSProperties;
  return (
    <footer style={style} className="ql-chat-composer">
      <div className="relative mx-auto flex max-w-3xl flex-col gap-2">{children}</div>
    </footer>
  );
}
