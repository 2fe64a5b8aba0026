import { useEffect } from 'react';
import { UnavailableSection } from '#ui/states/UnavailableSection.tsx';

export interface MessagesPresentation {
  /** Changes whenever the shell waits for another conversation to be ready. */
  presentationKey: object;
  /** Until this is called, the page that opened the conversation stays on screen. */
  onPresentationReady(): void;
}

export default function MessagesPage({ runtime }: { runtime: MessagesPresentation }) {
  const { presentationKey, onPresentationReady } = runtime;
  useEffect(() => {
    if (presentationKey) onPresentationReady();
  }, [presentationKey, onPresentationReady]);
  return <UnavailableSection />;
}
