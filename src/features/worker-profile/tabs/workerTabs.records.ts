/**
 * Holds the tab lists of a worker's profile; the longer ones spread visitorTabs first, so shared
 * tabs keep their order.
 */
export const visitorTabs = [
  { value: 'profile', label: 'Profilo' },
  { value: 'experience', label: 'Esperienza' },
] as const;

export const visitorTabsWithPosts = [
  ...visitorTabs,
  { value: 'posts', label: 'Attività' },
] as const;

export const ownerTabs = [
  ...visitorTabs,
  { value: 'agenda', label: 'Disponibilità' },
  { value: 'activity', label: 'Attività' },
] as const;
