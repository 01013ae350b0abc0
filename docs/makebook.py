#!/usr/bin/python3
"""Makes the help pages and the printed manual of the editor, both from the pages in pages/.

usage: makebook.py PAGES PICTURES COVER HELP MANUAL

The table of contents, slTitle.md, must link to all other pages; its order is that of the book. An image in a paragraph of
its own becomes a figure, with its text as caption. `Keys` are written in backquotes.
"""

import html
import re
import shutil
import struct
import sys
from pathlib import Path

import markdown
import weasyprint

CONTENTS = "slTitle"
FULL_WIDTH = 900  # a picture with this number of pixels fills the column of the book


def picture_width(file):
    return struct.unpack(">I", file.read_bytes()[16:20])[0]


class Page:
    def __init__(self, name, pages, pictures):
        self.name = name
        text = "\n".join(
            (pictures / line[2:-2]).read_text() if line.startswith("{{") else line
            for line in (pages / f"{name}.md").read_text().splitlines())
        reader = markdown.Markdown(extensions=["tables", "toc", "fenced_code"])
        self.body = re.sub(r'<p><img alt="(.*?)" src="(.*?)" /></p>',
                           lambda image: self.figure(image, pictures), reader.convert(text))
        self.title = reader.toc_tokens[0]["name"]
        self.sections = reader.toc_tokens[0]["children"]

    @staticmethod
    def figure(image, pictures):
        part = min(100, 100 * picture_width(pictures / image[2]) / FULL_WIDTH)
        return (f'<figure><img src="pictures/{image[2]}" alt="" style="--part: {part:.0f}%">'
                f"<figcaption>{image[1]}</figcaption></figure>")

    def link(self, book):
        return f"#{self.name}" if book else f"{self.name}.html"


def with_links(body, book):
    """Turns links between the source files into links between help pages or within the book."""
    if book:
        body = re.sub(r'href="[\w-]+\.md#([\w-]+)"', r'href="#\1"', body)
        return re.sub(r'href="([\w-]+)\.md"', r'href="#\1"', body)
    return re.sub(r'href="([\w-]+)\.md', r'href="\1.html', body)


def missing_links(pages):
    """Returns the links to pages or headings that do not exist."""
    targets = {f"{page.name}.md" for page in pages}
    for page in pages:
        targets |= {f"{page.name}.md#{section['id']}" for section in page.sections}
    found = [(page, link) for page in pages for link in re.findall(r'href="([^":]+)"', page.body)]
    return [f"{link} in {page.name}.md" for page, link in found
            if (page.name + ".md" + link if link.startswith("#") else link) not in targets]


def help_page(page, pages):
    links = "\n".join(
        f'<a href="{other.link(False)}"{" class=here" if other is page else ""}>{other.title}</a>' for other in pages)
    at = pages.index(page)
    after = pages[at + 1] if at + 1 < len(pages) else None
    way_on = f'<p class="next">Next: <a href="{after.link(False)}">{after.title}</a></p>' if after else ""
    title = page.title if page.name == CONTENTS else f"{page.title} - Ambrel Media"
    return f"""<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>{html.escape(title)}</title>
<link rel="stylesheet" href="help.css">
</head>
<body>
<nav>
{links}
</nav>
<main>
{with_links(page.body, False)}
{way_on}
</main>
</body>
</html>
"""


def manual(chapters, cover):
    lines = []
    for chapter in chapters:
        lines.append(f'<p class="chapter"><a href="#{chapter.name}">{chapter.title}</a></p>')
        lines += [f'<p><a href="#{section["id"]}">{section["name"]}</a></p>' for section in chapter.sections]
    bodies = "\n".join(
        f'<section id="{chapter.name}">{with_links(chapter.body, True)}</section>' for chapter in chapters)
    return f"""<!DOCTYPE html>
<html lang="en">
<head><meta charset="utf-8"><title>Ambrel Media</title><meta name="author" content="Ambrel"></head>
<body>
<div class="cover"><img src="{cover.as_uri()}" alt=""><h1>Ambrel Media</h1><p>Interactive presentations</p></div>
<div class="contents"><h1>Contents</h1><div>
{chr(10).join(lines)}
</div></div>
{bodies}
</body>
</html>
"""


def main(pages, pictures, cover, help_folder, manual_file):
    contents = Page(CONTENTS, pages, pictures)
    names = dict.fromkeys(re.findall(r'href="([\w-]+)\.md"', contents.body))
    chapters = [Page(name, pages, pictures) for name in names]
    forgotten = {file.stem for file in pages.glob("*.md")} - {page.name for page in [contents, *chapters]}
    if forgotten:
        sys.exit(f"the contents do not link to {', '.join(sorted(forgotten))}")
    ids = [section["id"] for chapter in chapters for section in chapter.sections]
    twice = {name for name in ids if ids.count(name) > 1}
    if twice:
        sys.exit(f"headings must differ in the whole book: {', '.join(sorted(twice))}")
    if missing := missing_links([contents, *chapters]):
        sys.exit(f"links to missing pages or headings: {', '.join(missing)}")

    help_folder.mkdir(parents=True, exist_ok=True)
    shutil.copy(pages / "help.css", help_folder)
    shutil.rmtree(help_folder / "pictures", ignore_errors=True)
    shutil.copytree(pictures, help_folder / "pictures",
                    ignore=shutil.ignore_patterns("*.md", "tour-*"))
    for page in [contents, *chapters]:
        (help_folder / f"{page.name}.html").write_text(help_page(page, [contents, *chapters]))
    weasyprint.HTML(string=manual(chapters, cover), base_url=f"{help_folder}/").write_pdf(
        manual_file, stylesheets=[pages / "manual.css"])


if __name__ == "__main__":
    main(*(Path(argument) for argument in sys.argv[1:]))
