import { type ComponentType, useEffect, useState } from 'react';
import type { toast as Toast } from 'sonner';
import { firstPage } from '#core/page/firstPage.ts';

const arrived = Promise.withResolvers<{ Toaster: ComponentType }>();
let code: Promise<typeof import('./Toaster.tsx')> | null = null;

/** Comes with the first toast, or after the first page: the first toast may say that it is offline. */
async function load() {
  try {
    code ??= import('./Toaster.tsx');
    const loaded = await code;
    arrived.resolve(loaded);
    return loaded;
  } catch (error) {
    code = null;
    console.warn('toasts not loaded:', error);
    return null;
  }
}

/** Of those that somebody may take away again. */
const shownIds = new Set<string | number>();

const show =
  (kind?: 'success' | 'error') =>
  (...content: Parameters<typeof Toast>): void => {
    const id = content[1]?.id;
    if (id !== undefined) shownIds.add(id);
    void load().then((loaded) => {
      const { toast } = loaded ?? {};
      (kind ? toast?.[kind] : toast)?.(...content);
    });
  };

/** A short message over the page. Another one with the same `id` takes its place. */
export const toast = Object.assign(show(), {
  success: show('success'),
  error: show('error'),
  /** Draws nothing anew where there is no such toast: every tap on a heart takes its last failure away. */
  dismiss(id?: string): void {
    if (id === undefined || shownIds.delete(id))
      void code?.then((loaded) => loaded.toast.dismiss(id));
  },
});

/** Where toasts appear. Mounted once, beside the application. */
export function ToastHost() {
  const [Toaster, setToaster] = useState<ComponentType | null>(null);
  useEffect(() => {
    void firstPage.then(load);
    void arrived.promise.then((loaded) => setToaster(() => loaded.Toaster));
  }, []);
  return Toaster && <Toaster />;
}
