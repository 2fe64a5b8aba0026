import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import { useComposerViewport } from '#core/page/viewport.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';

/** How much of the window a keyboard covers. Where the window shrinks for it instead, nothing. */
function useKeyboardCover(): number {
  const { keyboardOpen, height, offsetTop } = useComposerViewport();
  const [reported, setReported] = useState(0);
  useEffect(
    () =>
      onWindowEvent('vesk:native-keyboard-change', ({ isOpen, keyboardHeight }) => {
        const liesOverPage = document.documentElement.dataset.nativePlatform === 'ios';
        setReported(isOpen && liesOverPage ? keyboardHeight : 0);
      }),
    [],
  );
  return keyboardOpen ? window.innerHeight - height - offsetTop : reported;
}

/** The foot of a conversation, which stays above the phone's keyboard. */
export function ComposerSurface({ children }: { children: ReactNode }) {
  const style = { '--ql-chat-keyboard': `${useKeyboardCover()}px` } as CSSProperties;
  return (
    <footer style={style} className="ql-chat-composer">
      <div className="relative mx-auto flex max-w-3xl flex-col gap-2">{children}</div>
    </footer>
  );
}
