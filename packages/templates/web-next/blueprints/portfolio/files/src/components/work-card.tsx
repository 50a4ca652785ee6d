/*
 * Renders one work as a list item, looking up its title, description and tags in the dictionary of
 * the current request.
 */
import Image from "next/image";
import { getTexts } from "@/i18n/server";
import type { Work } from "@/lib/portfolio";

export async function WorkCard({ work }: { work: Work }) {
  const text = await getTexts();
  // Must stand inside a list. The picture is cropped to 4:3 by object-cover, and a tag listed
  // twice in one work would give two equal keys.
  return (
    <li>
      <Image
        src={work.picture}
        alt={text[work.title]}
        width={800}
        height={600}
        loading="eager"
        className="aspect-4/3 w-full rounded-lg bg-sheet object-cover"
      />
      <h3 className="mt-4 text-xl font-semibold tracking-tight">{text[work.title]}</h3>
      <p className="mt-1 text-soft">{text[work.about]}</p>
      <p className="mt-3 flex flex-wrap gap-1.5">
        {work.tags.map((tag) => (
          <span key={tag} className="rounded-full bg-sheet px-3 py-1 text-xs font-medium">
            {text[tag]}
          </span>
        ))}
      </p>
    </li>
  );
}
