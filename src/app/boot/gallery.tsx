/*
 * Renders Gallery by itself into the element with id root.
 */
import { createRoot } from 'react-dom/client';
import Gallery from '#ui/gallery/Gallery.tsx';

createRoot(document.getElementById('root')!).render(<Gallery />);
