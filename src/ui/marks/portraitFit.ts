/** In a round frame a company's logo is shown whole, while a portrait fills it. */
export const portraitFit = (type: string | null | undefined) =>
  type === 'company' ? 'bg-white object-contain' : 'object-cover';
