import type { ComponentProps } from 'react';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';

/** A group's name stands above its cards. */
export const SettingsCard = (props: ComponentProps<typeof SectionCard>) => (
  <SectionCard level={3} {...props} />
);
