/*
 * Holds the content of the portfolio apart from its wording: the contact address and the works,
 * which name their texts by dictionary key.
 */
import type { Texts } from "@/i18n/dictionaries";

/**
 * Contact uses this both as the visible text and as the mailto target.
 */
export const email = "hello@example.com";

/** The words are keys of the dictionaries; the picture lies in `public` and is shown 4 wide to 3 high. */
export interface Work {
  /**
   * Typed as a dictionary key, so a misspelt one fails the type check instead of showing an empty
   * heading.
   */
  title: keyof Texts;
  about: keyof Texts;
  picture: string;
  tags: (keyof Texts)[];
}

/**
 * The page shows the works in this order and uses the title as the React key, so no two may share
 * one.
 */
export const works: Work[] = [
  {
    title: "work.coffee",
    about: "work.coffee.about",
    picture: "/works/coffee.svg",
    tags: ["tag.brand", "tag.packaging"],
  },
  { title: "work.jazz", about: "work.jazz.about", picture: "/works/jazz.svg", tags: ["tag.print"] },
  {
    title: "work.weather",
    about: "work.weather.about",
    picture: "/works/weather.svg",
    tags: ["tag.app", "tag.illustration"],
  },
  {
    title: "work.mountains",
    about: "work.mountains.about",
    picture: "/works/mountains.svg",
    tags: ["tag.illustration"],
  },
  {
    title: "work.books",
    about: "work.books.about",
    picture: "/works/books.svg",
    tags: ["tag.print", "tag.illustration"],
  },
  { title: "work.plants", about: "work.plants.about", picture: "/works/plants.svg", tags: ["tag.brand"] },
];
