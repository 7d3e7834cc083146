/*
 * Prints the text with its rim on a see-through page of its own, makes a card in the page's
 * proportions and hangs it under the parent as an unlit node without shadow.
 */
#include "engine/canvas/label.h"
#include "engine/canvas/layer.h"
#include "engine/scene/shapes.h"

Node& add_label(Node& parent, glm::dvec3 at, std::string_view text, const Font& font, double size,
    Color color, Color rim, double up)
{
    constexpr double TYPE = 26, RIM = 3;  // units of the page
    double width = font.width(text, TYPE) + RIM * 2, height = font.line_height(TYPE) + RIM * 2;
    Page page({width, height}, 2, CLEAR);
    page.begin().text({RIM, RIM + font.ascent(TYPE)}, text, font, TYPE, color, rim, RIM);
    page.finish();

    MeshData card;
    // Scene size of one page unit: with size 13 it is 0.5, and a page 36 units high gives a card
    // 18 high.
    double k = size / TYPE;
    add_card(card.surface(), float(width * k), float(height * k));
    for (Vertex& v : card.surfaces.back().vertices) v.position.y += float(up * height * k);
    Node& n = parent.add("Label", mesh(std::move(card)));
    n.pose.position = at;
    n.casts_shadow = false;
    n.range.end = 5000;
    n.material = std::make_shared<Material>();
    // The material shares the texture, which thus outlives the page.
    n.material->texture = page.texture;
    n.material->blend = Material::Blend::alpha, n.material->priority = 1;
    n.material->unlit = true, n.material->fog = false;
    n.material->facing = Material::Facing::camera, n.material->constant_size = true;
    return n;
}
