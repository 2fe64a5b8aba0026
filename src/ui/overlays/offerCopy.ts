import { toast } from './toast.tsx';

/** For words that have nowhere to go any more: whoever wrote them can take them along. */
export function offerCopy(reason: string, text: string): void {
  toast(reason, {
    // Several things may tell that they are lost.
    id: `copy ${text}`,
    action: { label: 'Copia', onClick: () => void navigator.clipboard.writeText(text) },
    duration: Number.POSITIVE_INFINITY,
    closeButton: true,
  });
}
